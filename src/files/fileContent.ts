import { useQuery } from '@tanstack/react-query';
import { useId } from 'react';
import { dprint } from '../reports/log.ts';

/** What a file holds, wherever it lies: on the device, on the server, or in something that is still to be made. */
export interface FileContent {
  name: string;
  /** Of a picture one can ask for a smaller copy. Its type is the one that its sender names, with the charset. */
  load(size?: PictureSize): Promise<Blob>;
}

/** In the screen's own pixels. */
export interface PictureSize {
  width: number;
  height: number;
}

/** Loaded once for as long as it is shown. Another key is another thing. */
export function useLoaded<Data>(key: readonly unknown[], load: () => Promise<Data>) {
  const id = useId();
  const queryFn = () =>
    load().catch((error) => {
      dprint('File not loaded:', error);
      throw error;
    });
  return useQuery({ queryKey: ['file', id, ...key], queryFn, gcTime: 0, staleTime: Number.POSITIVE_INFINITY, retry: false });
}
