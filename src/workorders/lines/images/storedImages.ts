import { useQuery } from '@tanstack/react-query';
import { changeAnswer, useAnswers } from '../../../server/answers.ts';
import { fileFromApi } from '../../../server/api.ts';
import { NoAnswer } from '../../../server/failure.ts';
import type { GetWorkOrderQuery_workOrder_workImages } from '../../../server/types.generated.ts';
import { memory } from '../../../storage/small/memory.ts';

export type ImageLine = GetWorkOrderQuery_workOrder_workImages;
type ImagePlace = Pick<ImageLine, 'acLnkKey' | 'anKey'>;

const workOrderImageKey = ({ acLnkKey, anKey }: ImagePlace) => `${acLnkKey}-${anKey}-workOrderImage`;

/** A picture of a work order. It is loaded once, and again after some minutes in which nobody has looked at it. */
export const storedImage = (image: ImagePlace) => ({
  queryKey: [workOrderImageKey(image)],
  queryFn: () => loadImage(image),
  staleTime: Number.POSITIVE_INFINITY,
});

export const useStoredImage = (image: ImagePlace) => useQuery(storedImage(image));

/** Puts a picture that was just sent in the place of the one that was there, so that it needn't be loaded. */
export const keepStoredImage = (image: ImagePlace, content: Blob) => changeAnswer<Blob>([workOrderImageKey(image)], () => content);

/** The server may have another picture under this number by now: it is loaded anew as soon as somebody looks at it. */
export const doubtStoredImage = (image: ImagePlace) =>
  useAnswers.getState().client.invalidateQueries({ queryKey: [workOrderImageKey(image)] });

/** Whether the server still has the picture that the user sees now. One that can't be loaded is taken for the same. */
export function recognizeImage(seen: ImagePlace): (present: ImagePlace) => Promise<boolean> {
  const { client } = useAnswers.getState();
  const before = client.getQueryData<Blob>([workOrderImageKey(seen)]);
  return async (present) => {
    const now = before && (await loadImage(present).catch(() => before));
    const isSame = now?.size === before?.size;
    if (!isSame) void doubtStoredImage(present);
    return isSame;
  };
}

/** Some servers take the token only in the address, where others may read it: they get it there when they have refused the header. */
export async function loadImage({ acLnkKey, anKey }: ImagePlace): Promise<Blob> {
  const place = { acKey: acLnkKey ?? '', anKey: anKey ?? 0 };
  try {
    return await fileFromApi('WorkOrder/image', place);
  } catch (failure) {
    if (!(failure instanceof NoAnswer) || failure.cause !== 401) throw failure;
    return fileFromApi('WorkOrder/image', { ...place, access_token: memory.get('auth_token') ?? '' }, { headers: {} });
  }
}
