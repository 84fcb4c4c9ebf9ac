/** The name by which a device can keep a file. */
export function fileNameOf(name: string): string {
  const allowed = name.trim().replace(/[\\/:*?"<>|]/g, '_') || crypto.randomUUID();
  return /.\.[^.]+$/.test(allowed) ? allowed : `${allowed}.bin`;
}
