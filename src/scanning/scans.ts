import { useEffect, useEffectEvent } from 'react';
import { beep } from '../device/sounds.ts';
import { dprint } from '../reports/log.ts';
import { memory } from '../storage/small/memory.ts';
import { byKey } from '../text/texts.ts';
import { showSnackBar, withdrawMessage } from '../ui/dialogs/messages.tsx';
import { isAsked, onceElsewhere, stayingHere, useIsOnTop } from '../ui/navigation.tsx';
import type { ScannedCode, Symbology } from './codes/symbologies.ts';

type TakeScan = (code: string, symbology: Symbology) => void;

interface Receiver {
  isOnTop: () => boolean;
  take: TakeScan;
}

const receivers: Receiver[] = [];

const receiverOnTop = () => receivers.findLast(({ isOnTop }) => isOnTop());

/** Codes for a page that isn't there yet, and whether its user still waits for it where they asked for it. */
let early: { codes: ScannedCode[]; isHere: () => boolean } | undefined;

/** Keeps the codes that are scanned while a page opens: they are for the first page that takes any, and not for the one before. */
export async function holdScansFor<T>(openPage: () => Promise<T>): Promise<T> {
  const held = { codes: [] as ScannedCode[], isHere: stayingHere() };
  early = held;
  try {
    return await openPage();
  } finally {
    if (early === held) early = undefined;
    forgoScans(held.codes.map(({ text }) => text));
  }
}

/** The page or dialog that calls this gets the scans while it is the one that the user sees, or when they belong to what it asks. */
export function useScans(take: TakeScan, belongToQuestion = () => false) {
  const isSeen = useIsOnTop();
  const isOnTop = useEffectEvent(() => isSeen() || belongToQuestion());
  const latest = useEffectEvent(take);
  useEffect(() => {
    const receiver: Receiver = { isOnTop: () => isOnTop(), take: (code, symbology) => latest(code, symbology) };
    receivers.push(receiver);
    if (early && isOnTop()) {
      const codes = early.codes.splice(0);
      early = undefined;
      for (const { text, symbology } of codes) latest(text, symbology);
    }
    return () => void receivers.splice(receivers.indexOf(receiver), 1);
  }, []);
}

export const areScansTaken = () => receiverOnTop() !== undefined;

/** A card with which people sign in is a key: while somebody is signed in, no page gets its code, which would stand there, or go to the server. */
export const isMisplacedCard = (code: string): boolean => !!memory.get('auth_token') && code.trimStart().startsWith('opl:');

/** Every scanner hands its codes over here. They may be passwords, so the log doesn't tell them. */
export function handOver(code: string, symbology: Symbology) {
  if (isMisplacedCard(code)) return refuseScan(byKey('card_is_for_signing_in'));
  const receiver = receiverOnTop();
  dprint(`Barcode scanned: ${code.length} characters, ${symbology}, ${receiver ? 'taken' : 'nobody takes it'}`);
  // A user who has gone back to a page that takes scans means that page.
  if (early && !isAsked() && (early.isHere() || !receiver)) {
    early.codes.push({ text: code, symbology });
    if (!receiver) showSnackBar(byKey('scan_x_is_for_new_document', code));
  } else if (receiver) receiver.take(code, symbology);
  else if (isAsked()) refuseUntilAnswered(byKey('answer_before_you_scan'));
  // This stays when the next page comes: it may have been on its way, and the code is lost.
  else refuseScan(byKey('no_scanning_here'));
}

function refuseUntilAnswered(text: string) {
  refuseScan(text);
  onceElsewhere(() => withdrawRefusal(text));
}

/** Codes that came to nothing because the page for which they were meant is gone, or has something else to do: they have to be scanned again. */
export function forgoScans(codes: readonly string[]) {
  for (const code of codes) refuseScan(byKey('scan_x_was_not_taken', code));
}

/** In milliseconds. */
const toldFor = 4000;
let told: readonly { readonly text: string; at: number }[] = [];

/** What was refused in the last seconds, a line for each. */
export const refusedLately = () =>
  told
    .slice(-4)
    .map(({ text }) => text)
    .join('\n');

/**
 * Refuses a scan aloud: the worker looks at the goods, not at the screen. There, all codes that were refused lately can be read, and something can be
 * done about the last one.
 */
export function refuseScan(text: string, action?: { label: string; run: () => void }) {
  beep.error();
  const refusal = { text, at: Date.now() };
  told = [...told.filter((other) => other.text !== text), refusal];
  showSnackBar(refusedLately(), { danger: true, duration: action ? 2 * toldFor : toldFor, action });
  setTimeout(() => {
    told = told.filter((other) => other !== refusal);
  }, toldFor);
}

/** What a scan lacked is there now: nobody needs to read that any more. */
export function withdrawRefusal(text: string) {
  told = told.filter((other) => other.text !== text);
  withdrawMessage(text);
}

/**
 * For a code that is scanned now. The answer is called once it has taken effect: nobody needs to scan it again any more. But what was refused meanwhile,
 * or less than a second before, was another piece with the same code, as are those that follow each other so quickly.
 */
export function scannedAgain(...codes: string[]): () => void {
  const now = Date.now();
  const refusals = codes.map((code) => byKey('scan_x_was_not_taken', code));
  const ofOtherPiece = () => told.filter(({ text, at }) => at > now - 1000 && refusals.includes(text));
  for (const refusal of ofOtherPiece()) refusal.at = now;
  return () => {
    if (ofOtherPiece().length) return;
    for (const text of refusals) withdrawRefusal(text);
  };
}
