import { dprint } from '../../reports/log.ts';
import { memory } from '../../storage/small/memory.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { afterTypedKeys } from '../../ui/keys.ts';
import { open, stayingHere } from '../../ui/navigation.tsx';
import type { ScannedCode } from '../codes/symbologies.ts';
import { isMisplacedCard, refuseScan } from '../scans.ts';

/** Lets the user scan a code with the camera; nothing when they left without one. */
export async function scanBarcode(): Promise<ScannedCode | undefined> {
  if (!(await hasHardware())) return void (await showError(byKey('no_available_camera_for_scanning')));
  const code = await openCamera();
  return code && { ...code, text: code.text.trim() };
}

/** The text of a code that the user scans with the camera, for what is never an article. */
export const scanBarcodeRaw = async () => (await openCamera())?.text;

/** Opens the camera once the keys that were typed before have reached the page below. */
async function openCamera(): Promise<ScannedCode | undefined> {
  const isHere = stayingHere();
  await afterTypedKeys();
  const code = isHere() ? await open('camera') : undefined;
  return code && isMisplacedCard(code.text) ? void refuseScan(byKey('card_is_for_signing_in')) : code;
}

const attempts = 2;
const retryDelay = 250;

/** Does this device have a camera? Some terminals need a second question before they answer. */
export async function hasHardware(listDevices = () => navigator.mediaDevices.enumerateDevices()): Promise<boolean> {
  const known = memory.get('has_camera');
  if (known !== undefined) return known;
  for (let attempt = 1; attempt <= attempts; attempt++) {
    if (attempt > 1) await new Promise((done) => setTimeout(done, retryDelay));
    try {
      const hasCamera = (await listDevices()).some(({ kind }) => kind === 'videoinput');
      memory.set('has_camera', hasCamera);
      return hasCamera;
    } catch (error) {
      dprint(`Camera availability check failed, attempt: ${attempt}/${attempts}`, error);
    }
  }
  dprint('Camera availability unavailable after retries');
  return false;
}
