import { dprint } from '../../reports/log.ts';
import { scanBarcode } from '../../scanning/camera/camera.ts';
import { changeEnvironmentTo, environments, useServer } from '../../server/environment.ts';
import { checkURL } from '../../server/transport.ts';
import { readJson } from '../../text/json.ts';
import { byKey } from '../../text/texts.ts';
import { type Action, showActions } from '../../ui/actions.tsx';
import { showManualInputDialog } from '../../ui/dialogs/manualInput.tsx';
import { confirm, showError } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { withOverlay } from '../../ui/overlay.ts';

/** With which server the app works. */
export async function pickEnvironment() {
  const picked = await showOptionPicker(byKey('environment'), environments, (environment) => byKey(`Environment.${environment}`), {
    chosen: useServer.getState().environment,
  });
  if (picked === 'OnPremise') await enterServerAddress();
  else if (picked) changeEnvironmentTo(picked);
}

/** Asks for the address of a company's own server and goes there. Users who cancel stay where they were. */
async function enterServerAddress() {
  const isElsewhere = useServer.getState().environment === 'OnPremise';
  const ways: Action[] = [
    { id: 'scanning_qr_code', run: scanAddress },
    { id: 'manually_entering_address', run: typeAddress },
    { id: 'return_to_default', when: isElsewhere, run: () => changeEnvironmentTo('Production') },
  ];
  await showActions(byKey('choose'), ways, {
    text: byKey('changing_server_is_required_if_vamophone_server_is_located'),
    mapToKey: ({ id }) => id,
  });
}

async function scanAddress() {
  const code = await scanBarcode();
  if (!code) return;
  const host = hostIn(code.text);
  if (!host) return showError(byKey('code_has_no_server_address'));
  const address = await tryConnect(host);
  if (address) changeEnvironmentTo('OnPremise', address);
}

async function typeAddress() {
  const { environment, basePath } = useServer.getState();
  let address: string | undefined;
  const typed = await showManualInputDialog(byKey('server_address'), {
    baseValue: environment === 'OnPremise' ? basePath : '',
    lines: 1,
    onConfirm: async (text) => {
      if (text.trim()) address = await tryConnect(text);
      return address !== undefined;
    },
  });
  // Only now: the user may have closed the dialog while the server was being looked for.
  if (typed !== undefined && address) changeEnvironmentTo('OnPremise', address);
}

/** The address in a company's code: {"host": "…"}. */
export function hostIn(code: string): string | undefined {
  const host = readJson(code)?.host;
  return typeof host === 'string' && host.trim() ? host : undefined;
}

/**
 * Finds out how a server can be reached at an address that somebody typed; nothing when it can't. An unencrypted connection is tried only
 * when the user agrees to it, and never when the address asks for https.
 */
export async function tryConnect(entered: string): Promise<string | undefined> {
  const [, scheme, server = ''] = /^(?:(https?):\/\/)?(.*?)\/*$/.exec(entered.trim().toLowerCase()) ?? [];
  dprint('Trying to connect to', server);
  const answers = (address: string) => withOverlay(() => checkURL(address));
  if (await answers(`https://${server}`)) return `https://${server}`;
  if (scheme !== 'https') {
    if (!(await confirm(byKey('connect_without_encryption_confirm', server)))) return;
    if (await answers(`http://${server}`)) return `http://${server}`;
  }
  await showError(byKey('error_entered_server_not_found', server));
}
