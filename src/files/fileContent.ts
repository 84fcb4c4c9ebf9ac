import { useQuery } from '@tanstack/react-query';
import { useId } from 'react';
import { dprint } from '../reports/log.ts';

/** The content of a file, which may lie on the device or on the server, or be made when it is loaded. */
export interface FileContent {
  name: string;
  /** Loads the content; of a picture also a smaller copy. Its type is the one that its sender names, with the charset. */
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
