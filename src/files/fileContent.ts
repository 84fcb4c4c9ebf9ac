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

const numbers = new WeakMap<object, number>();
let last = 0;

/** Tells two objects apart that look the same, such as the contents of two files with one name. */
function numberOf(source: object): number {
  const number = numbers.get(source) ?? ++last;
  numbers.set(source, number);
  return number;
}

/** Loads something once for as long as it is shown. `source` is where it comes from: with another object it is loaded anew. */
export function useLoaded<Data>(source: object, load: () => Promise<Data>) {
  const id = useId();
  const queryFn = () =>
    load().catch((error) => {
      dprint('File not loaded:', error);
      throw error;
    });
  return useQuery({ queryKey: ['file', id, numberOf(source)], queryFn, gcTime: 0, staleTime: Number.POSITIVE_INFINITY, retry: false });
}
