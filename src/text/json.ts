/** The value of a text in JSON; nothing when it is none, or null. The caller knows, or checks, what it should be. */
export function readJson(text: string | null | undefined) {
  try {
    return JSON.parse(text ?? 'null') ?? undefined;
  } catch {
    return undefined;
  }
}
