/*
 * Knows the contact types and what can be done with a value of each. One table gives the icon and
 * the use of a code, and the use decides the keyboard for entering the value and the actions
 * offered for it. Codes outside the table are still shown, but can only be copied. Calls, messages
 * and e-mails go through follow, web addresses through followToWeb, and both end in the same error
 * message when there is no usable link.
 */
import CallIcon from '@mui/icons-material/CallOutlined';
import ChatIcon from '@mui/icons-material/ChatBubbleOutlineOutlined';
import CopyIcon from '@mui/icons-material/ContentCopy';
import CarIcon from '@mui/icons-material/DirectionsCarOutlined';
import EmailIcon from '@mui/icons-material/EmailOutlined';
import EmergencyIcon from '@mui/icons-material/EmergencyOutlined';
import FaxIcon from '@mui/icons-material/Fax';
import HomeIcon from '@mui/icons-material/HomeOutlined';
import LinkIcon from '@mui/icons-material/Link';
import PhoneIcon from '@mui/icons-material/PhoneOutlined';
import WebIcon from '@mui/icons-material/PublicOutlined';
import PagerIcon from '@mui/icons-material/SettingsRemoteOutlined';
import MobileIcon from '@mui/icons-material/SmartphoneOutlined';
import VideoIcon from '@mui/icons-material/VideocamOutlined';
import type { ReactNode } from 'react';
import { openLink, openOutside } from '../../../device/browser.ts';
import { dprint } from '../../../reports/log.ts';
import { byKey, type TextKey } from '../../../text/texts.ts';
import type { Action } from '../../../ui/actions.tsx';
import { copyToClipboard } from '../../../ui/clipboard.ts';
import { showError } from '../../../ui/dialogs/messages.tsx';
import type { ContactAddress } from '../../customer.ts';
import { callLink, emailLink, messageLink, webLink } from './links.ts';

/** The use of a value; without one it can only be copied. */
type Use = 'call' | 'email' | 'web';

interface ContactType {
  icon: ReactNode;
  use?: Use;
  /** The ERP knows it, but the app offers it to nobody. */
  isOld?: boolean;
}

/** The ERP's types by their codes, in the order in which they are offered. */
const types = {
  '0': { icon: <PhoneIcon />, use: 'call' },
  '1': { icon: <PhoneIcon />, use: 'call' },
  '2': { icon: <PhoneIcon />, use: 'call', isOld: true },
  '3': { icon: <FaxIcon />, use: 'call' },
  '4': { icon: <HomeIcon />, use: 'call' },
  '5': { icon: <MobileIcon />, use: 'call' },
  '6': { icon: <MobileIcon />, use: 'call' },
  '7': { icon: <PagerIcon />, use: 'call' },
  '8': { icon: <VideoIcon />, use: 'call' },
  '9': { icon: <WebIcon />, use: 'call' },
  A: { icon: <CarIcon />, use: 'call' },
  E: { icon: <EmailIcon />, use: 'email' },
  H: { icon: <LinkIcon />, use: 'web' },
  I: { icon: <EmergencyIcon />, use: 'call' },
  J: { icon: <ChatIcon />, use: 'web' },
  M: { icon: <EmailIcon />, use: 'email' },
  S: { icon: <ChatIcon /> },
  U: { icon: <LinkIcon />, use: 'web' },
  X: { icon: <EmailIcon />, use: 'email' },
  x: { icon: <EmailIcon />, use: 'email' },
} satisfies Record<string, ContactType>;

/**
 * Derived from the table, which `satisfies` checks without widening its keys to string.
 */
type Code = keyof typeof types;
type Text = string | null | undefined;

/**
 * Own keys only: with `in`, a code such as 'toString' would pass as known. Case counts, so 'X' and
 * 'x' are two entries, while 'e' is unknown.
 */
const isKnown = (code: Text): code is Code => !!code && Object.hasOwn(types, code);

export function contactType(code: Text): ContactType {
  // An unknown or empty code gets a telephone icon but no use.
  return isKnown(code) ? types[code] : { icon: <PhoneIcon /> };
}

/**
 * Object.keys gives whole-number keys first, in ascending order, and then the others as written,
 * so '0' to '9' lead wherever they stand in the table. Of the 20 codes '2' is old, which leaves
 * 19.
 */
export const offeredTypes = (Object.keys(types) as Code[]).filter((code) => !contactType(code).isOld);

const keyboards = { call: 'tel', email: 'email', web: 'url' } as const;

export function keyboardFor(code: Text) {
  const { use } = contactType(code);
  // Type '5' has the use 'call' and so gets 'tel'. 'S' has no use and gets undefined, which leaves
  // the keyboard unset.
  return use && keyboards[use];
}

/**
 * An unknown code is shown as it is, and a missing one as empty text. `satisfies` makes the
 * compiler demand a text for each code of the table, so a new type needs both.
 */
export const contactTypeName = (code: Text) => (isKnown(code) ? byKey(`${code}_contact_type_address` satisfies TextKey) : (code ?? ''));

/** The actions for a telephone number, an e-mail address or any other way to reach somebody. */
export function contactActions({ acType, acPhone }: Pick<ContactAddress, 'acType' | 'acPhone'>): Action[] {
  // For type 'E' the use is 'email': `when` is then true for the e-mail action and false for
  // calling, messaging and opening. Copying has no condition.
  const { use } = contactType(acType);
  const value = acPhone?.trim() ?? '';
  return [
    { id: 'imperative_singular_informal_copy', icon: <CopyIcon />, run: () => copyToClipboard(shownValue(acPhone)) },
    { id: 'noun_singular_nominative_call', icon: <CallIcon />, when: use === 'call', run: () => follow(callLink(value)) },
    { id: 'verb_imperative_singular_present_sms', icon: <ChatIcon />, when: use === 'call', run: () => follow(messageLink(value)) },
    { id: 'verb_imperative_singular_present_email', icon: <EmailIcon />, when: use === 'email', run: () => follow(emailLink(value)) },
    { id: 'verb_imperative_singular_present_open', icon: <LinkIcon />, when: use === 'web', run: () => followToWeb(value) },
  ];
}

/**
 * What the tile shows is also what gets copied, so an empty value gives the dash in both places.
 */
export const shownValue = (value: Text) => value?.trim() || ' - ';

const refuse = () => showError(byKey('there_was_an_error_opening_contact_value'));

/**
 * No link means that none could be made of the value; the user is told instead of nothing
 * happening.
 */
const follow = (link: string | undefined) => (link ? openLink(link) : refuse());

function followToWeb(value: string) {
  const address = webLink(value);
  // Both must succeed: an address made from the value, and openOutside answering that it was
  // opened. Otherwise the value is logged and the user sees the error.
  if (address && openOutside(address)) return;
  dprint('Not opened', value);
  return refuse();
}
