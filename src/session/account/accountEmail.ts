import { postToApi } from '../../server/api.ts';

/** The addresses of trial accounts. Nobody reads mail there. */
const placeholders = ['test@vamo.example', 'demo@vamo.example'];

/** The address as it counts; nothing when there is none. */
export function usableEmail(email: string | null | undefined): string | undefined {
  const address = email?.trim();
  return address && !placeholders.includes(address.toLowerCase()) ? address : undefined;
}

/** Only the verification link can tell whether an address is right. */
export const isPlausibleEmail = (email: string) => /^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(email);

export const changeEmail = (userName: string | null | undefined, email: string) =>
  postToApi('UserManagement/changedetails', { userName: userName ?? '', email });

export const sendVerificationLink = () => postToApi('AccountEmail/send-verification');
