import { useEffect, useState } from 'react';
import { http } from '../../server/transport.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../buttons.tsx';
import { DialogFrame } from '../dialogs/DialogFrame.tsx';
import { openDialog } from '../dialogs/dialogs.tsx';

/** A picture that the app has, how to get it, or where it lies. The server gives its pictures only to requests with the user's headers. */
export type Picture = { blob: Blob } | { load: () => Promise<Blob> } | { url: string; headers?: Record<string, string> };

interface Loading {
  /** For an `img` element, once the picture is there. */
  address?: string;
  /** From 0 to 1. */
  share: number;
  failed: boolean;
}

const beginning: Loading = { share: 0, failed: false };

/** Loads a picture, and frees it when it is not shown any more. Give it the same object until another picture shall show. */
export function usePicture(picture: Picture): Loading & { retry: () => void } {
  const [loading, setLoading] = useState(beginning);
  const [attempt, setAttempt] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt loads again.
  useEffect(() => {
    const gone = new AbortController();
    let address: string | undefined;
    setLoading(beginning);
    blobOf(picture, gone.signal, (share) => setLoading({ share, failed: false })).then(
      (blob) => {
        if (gone.signal.aborted) return;
        address = URL.createObjectURL(blob);
        setLoading({ address, share: 1, failed: false });
      },
      () => gone.signal.aborted || setLoading({ share: 0, failed: true }),
    );
    return () => {
      gone.abort();
      if (address) URL.revokeObjectURL(address);
    };
  }, [picture, attempt]);
  return { ...loading, retry: () => setAttempt(attempt + 1) };
}

async function blobOf(picture: Picture, signal: AbortSignal, onProgress: (share: number) => void): Promise<Blob> {
  if ('blob' in picture) return picture.blob;
  if ('load' in picture) return picture.load();
  const response = await http.send(picture.url, { headers: picture.headers, signal });
  if (!response.ok || !response.body) throw new Error(`No picture: ${response.status}`);
  const expected = Number(response.headers.get('Content-Length'));
  const reader = response.body.getReader();
  const parts: Uint8Array<ArrayBuffer>[] = [];
  let loaded = 0;
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    parts.push(part.value);
    loaded += part.value.length;
    if (expected) onProgress(Math.min(loaded / expected, 1));
  }
  return new Blob(parts, { type: response.headers.get('Content-Type') ?? '' });
}

/** Shows a picture in a dialog. */
export async function showImage(blob: Blob): Promise<void> {
  const picture = { blob };
  await openDialog((close) => (
    <DialogFrame
      title={byKey('image')}
      hasWayOut
      onClose={() => close()}
      actions={<BigMaterialButton text={byKey('close')} onClick={() => close()} />}
    >
      <Shown picture={picture} />
    </DialogFrame>
  ));
}

function Shown({ picture }: { picture: Picture }) {
  const { address } = usePicture(picture);
  return address && <img src={address} alt="" style={{ display: 'block', maxWidth: '100%', margin: 'auto' }} />;
}
