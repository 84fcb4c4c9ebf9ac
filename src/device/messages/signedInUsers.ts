import type { PushData } from './push.ts';

// The users of this device now, for messages that come while the app is closed. The server sends them also for a user who has signed out without a
// connection: it doesn't know yet.

const file = async (create: boolean) => (await navigator.storage.getDirectory()).getFileHandle('signed-in-users', { create });

/** Keeps the ids of the user and their other account; none when they have signed out. */
export async function setSignedInUsers(ids: readonly string[]): Promise<void> {
  const writer = await (await file(true)).createWritable();
  await writer.write(JSON.stringify(ids));
  await writer.close();
}

export async function isForWhomItIs(userId: string | undefined): Promise<boolean> {
  try {
    const ids: string[] = JSON.parse(await (await (await file(false)).getFile()).text());
    return userId ? ids.includes(userId) : ids.length > 0;
  } catch {
    return false;
  }
}

export interface PushNotice {
  title?: string;
  body?: string;
  data: PushData;
}

/** A message as the push service delivers it. */
export function readNotice(message: unknown): PushNotice {
  const { notification, data } = (message ?? {}) as { notification?: { title?: string; body?: string }; data?: PushData };
  return { title: notification?.title, body: notification?.body, data: data ?? {} };
}
