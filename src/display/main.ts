import { followNewVersion } from '../device/installed/newVersion.ts';
import { secondDisplay } from '../device/screen/secondDisplay.ts';
import { formatMoney } from '../text/format.ts';

const page = document.querySelector('main') as HTMLElement;

followNewVersion();

/** Without a page the standing picture can be seen. */
secondDisplay.listen((name, data) => {
  page.hidden = name === 'standby';
  if (name === 'newDocument') showTotal(data as Total | undefined);
  else page.textContent = `No route defined for ${name}`;
});

interface Total {
  forPayTotal?: number;
  currency?: string;
  /** The customer doesn't pay it. */
  isCredited?: boolean;
}

/** Shows the document's total so far, to be read from the other side of the counter. */
function showTotal({ forPayTotal = 0, currency, isCredited }: Total = {}) {
  const [, whole = '', decimals = '', sign = ''] = /^(.*),(\S*)(.*)$/.exec(formatMoney(forPayTotal, currency)) ?? [];
  const [amount, cents, caption] = [document.createElement('p'), document.createElement('b'), document.createElement('small')];
  cents.textContent = decimals;
  amount.append(`${whole},`, cents, sign);
  caption.textContent = isCredited ? 'Iznos odobrenja' : 'Ukupno';
  page.replaceChildren(amount, caption);
}
