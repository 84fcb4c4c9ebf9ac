import { md5 } from '@noble/hashes/legacy.js';
import type { CompanySettings, DocumentType } from '../session/user.ts';
import { zagrebTime } from '../text/companyDays.ts';
import { roundToCents } from '../text/round.ts';

type Issuer = Pick<CompanySettings, 'fiscCertPrivateKey' | 'pantheonCompanyPIN'>;
type Till = Pick<DocumentType, 'mustFiscalize' | 'acWorkPlace' | 'acFiscalDevice'>;

export interface Bill {
  number: number;
  /** The amount to pay. */
  amount: number;
  issuedAt: Date;
}

/** The code by which the tax authority recognises who issued a bill (ZKI). Empty for documents that aren't fiscalised. */
export async function protectiveCode(issuer: Issuer | null | undefined, till: Till, bill: Bill): Promise<string> {
  if (!till.mustFiscalize) return '';
  const key = await signingKey(issuer?.fiscCertPrivateKey);
  const signed = await crypto.subtle.sign(algorithm.name, key, new TextEncoder().encode(signedText(issuer, till, bill)));
  return [...md5(new Uint8Array(signed))].map((byte) => byte.toString(16).padStart(2, '0')).join('');
}

export function signedText(
  issuer: Pick<Issuer, 'pantheonCompanyPIN'> | null | undefined,
  till: Till,
  { number, amount, issuedAt }: Bill,
): string {
  const { year, month, day, hour, minute, second } = zagrebTime(issuedAt);
  const time = `${day}.${month}.${year} ${hour}:${minute}:${second}`;
  const total = roundToCents(amount).toFixed(2);
  return [issuer?.pantheonCompanyPIN, time, number, till.acWorkPlace, till.acFiscalDevice, total].join('');
}

const algorithm = { name: 'RSASSA-PKCS1-v1_5', hash: 'SHA-256' };

/** The key of the company's certificate. It is used and forgotten: nothing of it may get into a message or be kept. */
async function signingKey(bytes: readonly number[] | null | undefined): Promise<CryptoKey> {
  if (!bytes?.length) throw new Error('The company has no key for fiscal bills');
  const text = new TextDecoder('utf-8', { fatal: true }).decode(Uint8Array.from(bytes));
  const [, isBare, base64] = /-----BEGIN (RSA )?PRIVATE KEY-----([A-Za-z0-9+/=\s]+)-----END \1?PRIVATE KEY-----/.exec(text) ?? [];
  if (!base64) throw new Error("The company's key for fiscal bills is not an unencrypted private key");
  const content = Uint8Array.from(atob(base64.replace(/\s/g, '')), (character) => character.charCodeAt(0));
  return crypto.subtle.importKey('pkcs8', isBare ? inEnvelope(content) : content, algorithm, false, ['sign']);
}

/** Browsers take an RSA key only in the envelope that tells what kind of key it is (PKCS#8, written in DER). */
function inEnvelope(key: Uint8Array): Uint8Array<ArrayBuffer> {
  const version = [0x02, 1, 0];
  const rsa = [0x30, 13, 0x06, 9, 0x2a, 0x86, 0x48, 0x86, 0xf7, 0x0d, 0x01, 0x01, 0x01, 0x05, 0];
  return Uint8Array.from(derValue(0x30, [...version, ...rsa, ...derValue(0x04, [...key])]));
}

function derValue(kind: number, content: number[]): number[] {
  const { length } = content;
  return [kind, ...(length < 128 ? [length] : [0x82, length >> 8, length & 255]), ...content];
}
