import { useState } from 'react';
import { cardTerminal } from '../device/cards/cardTerminal.ts';
import { GetSoftPOS7PayIdTokenQuery } from '../payments/cardPayment.generated.ts';
import { paymentRequest, timeOfRequest } from '../payments/terminalMessages.ts';
import { failureText } from '../server/failure.ts';
import { handledQuery } from '../server/handled.ts';
import { byKey } from '../text/texts.ts';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import { SettingsNavigationButton } from '../ui/rows/settings.tsx';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    cardTerminal: PageProps;
  }
}

/** Speaks with the card terminal directly, past everything that the app does about payments. Answers are shown only here. */
export default function CardTerminalPage() {
  const [token, setToken] = useState<string | null>();
  const [answer, setAnswer] = useState('');

  async function initialize() {
    const { softPOS7PayToken } = await handledQuery(GetSoftPOS7PayIdTokenQuery);
    setToken(softPOS7PayToken?.idToken);
  }

  const show = (ask: () => Promise<string>) => (token ? async () => setAnswer(await ask().catch(failureText)) : undefined);

  return (
    <PageFrame title="SoftPOS7Pay testing">
      <SettingsNavigationButton title="Initialize token" onClick={initialize}>
        <span style={{ color: token ? 'var(--mui-palette-success-main)' : 'var(--mui-palette-error-main)' }}>
          {token ? 'Token exists!' : 'No token'}
        </span>
      </SettingsNavigationButton>
      <SettingsNavigationButton
        title="Start payment"
        onClick={show(async () => (await terminal()).startPayment({ softpos_ecr: trialRequest(token ?? '') }))}
      />
      <SettingsNavigationButton title="Get last transaction info" onClick={show(async () => (await terminal()).lastTransactionInfo())} />
      <SettingsNavigationButton title="Get app status" onClick={show(async () => (await terminal()).appStatus())} />
      <output style={{ padding: 16, overflowWrap: 'anywhere' }}>{answer}</output>
    </PageFrame>
  );
}

async function terminal() {
  const found = await cardTerminal.find();
  if (!found) throw new Error(byKey('no_card_terminal'));
  return found;
}

function trialRequest(token: string) {
  const now = new Date();
  const transaction = { number: now.getTime(), amount: 54_300, time: timeOfRequest(now) };
  const merchant = { taxNumber: '12345678903', packageName: 'com.hr.vamo_pu', identifier: '' };
  return JSON.stringify({ ...paymentRequest(transaction, merchant, token), ecrID: 1001 });
}
