/*
 * Tells the general code for lines how pictures are picked, entered, sent, recognized and drawn. A
 * picked picture goes into the form's entry and from there to `save`, which sends its bytes and
 * then keeps the picture under the key that the server answered. The lines themselves carry only
 * keys and a description; the content is loaded separately through storedImages.ts. What is kept
 * there has to be doubted whenever the server may have another picture by now.
 */
import CameraIcon from '@mui/icons-material/PhotoCameraOutlined';
import CircularProgress from '@mui/material/CircularProgress';
import { useEffect, useMemo, useState } from 'react';
import { pickPicture } from '../../../files/pickAnyFiles.tsx';
import { changeToldByCaller, handledMutation } from '../../../server/handled.ts';
import { inThisSession } from '../../../server/transport.ts';
import { isAlike } from '../../../text/strings.ts';
import { byKey } from '../../../text/texts.ts';
import { TextField } from '../../../ui/fields/TextField.tsx';
import { usePicture } from '../../../ui/frames/pictures.tsx';
import { AddWorkOrderImageMutation, DeleteWorkOrderImageMutation } from '../../lines.generated.ts';
import type { FieldsProps, LineKind } from '../lineKinds.ts';
import css from './imageLines.module.css';
import { doubtStoredImage, type ImageLine, keepStoredImage, loadImage, recognizeImage, useStoredImage } from './storedImages.ts';

/**
 * A new line has just `picture`, an existing one `stored`. Once the user chooses another picture
 * for an existing line, both are there and `picture` is the one shown and sent.
 */
interface ImageEntry {
  /** The picture that the server has. */
  stored?: ImageLine;
  /** A new one, which the user has taken or chosen. */
  picture?: File;
  description: string;
}

/** Pictures of what was found and done. */
export const imageLines: LineKind<ImageLine, ImageEntry> = {
  list: 'workImages',
  numberOf: ({ anKey }) => anKey,
  add: 'add_image',
  card: ({ acName }) => ({ title: acName ?? '', name: acName ?? '', figures: [] }),
  Picture: ({ line }) => <StoredImage image={line} />,
  overview: 'image_overview',
  details: ({ acName }) => [['acName', acName]],

  // Without a picture there is no entry, and so no form. As this kind has no pickNext, `pick` runs
  // again after each saved picture, until the user chooses none.
  async pick() {
    const picture = await pickPicture({ height: 800 });
    return picture && { picture, description: '' };
  },
  entryOf: (line) => ({ stored: line, description: line.acName ?? '' }),
  lineOf: ({ description }) => ({ acLnkKey: null, anKey: null, acName: description }),
  title: () => 'adding_image',
  isWorkPicked: true,
  Fields: ImageFields,
  async save({ picture, description }, { now }, line) {
    const state = now();
    // JSON has no binary type, so the bytes go as a list of numbers: "pic" becomes [112, 105, 99].
    // Without a new picture this stays undefined, and just the description is changed.
    const bytes = picture && [...new Uint8Array(await inThisSession(picture.arrayBuffer()))];
    const data = { acName: description, anKey: line?.anKey, _AcPicture: bytes, acLnkKey: state.acKey };
    const sending = handledMutation(AddWorkOrderImageMutation, { data }, changeToldByCaller);
    // After a failure nobody knows which picture the server has, so the kept one is no longer
    // relied on. This catch hangs on a branch of its own: the `await` below still throws to the
    // caller.
    if (line && picture) sending.catch(() => doubtStoredImage(line));
    const answer = await sending;
    const { acKey: acLnkKey = null, anKey = null } = answer.addWorkOrderImage ?? {};
    const saved = { acLnkKey, anKey, acName: description };
    // Has to wait for the answer, because a new picture gets its anKey from it.
    if (picture) await keepStoredImage(saved, picture);
    return saved;
  },
  /** Descriptions are often empty, so the picture itself tells. */
  async cameOf(line, { picture, description }) {
    const isDescribedSo = isAlike(line.acName, description);
    // The image is loaded even if the description differs from nothing but an empty one; its size
    // in bytes then decides. A new picture never matches an image that fails to load, which has no
    // size.
    return isDescribedSo && picture?.size === (await loadImage(line).catch(() => undefined))?.size;
  },
  recognize: recognizeImage,

  deleteQuestion: 'delete_image_confirm',
  delete: ({ anKey }, acKey) => handledMutation(DeleteWorkOrderImageMutation, { acKey, anKey: anKey ?? 0 }, changeToldByCaller),
};

function ImageFields({ entry: { stored, picture, description }, change }: FieldsProps<ImageEntry>) {
  // What is changed is what the user sees.
  useEffect(() => {
    if (stored) void doubtStoredImage(stored);
  }, [stored]);
  // Closing the choice without a picture leaves the entry as it is.
  const chooseAnother = async () => {
    const picture = await pickPicture({ width: 800, height: 800 });
    if (picture) change({ picture });
  };
  return (
    <>
      <button type="button" className={css.picture} aria-label={byKey('another_image')} data-testid="picture" onClick={chooseAnother}>
        {picture ? <Picture content={picture} /> : stored && <StoredImage image={stored} />}
        <CameraIcon />
      </button>
      <TextField
        label={byKey('description')}
        value={description}
        rules={{ max: 255 }}
        minLines={6}
        maxLines={12}
        onChange={(description) => change({ description })}
        data-testid="description-field"
      />
    </>
  );
}

function StoredImage({ image }: { image: ImageLine }) {
  const { data, isError } = useStoredImage(image);
  // Data comes before the error, so a picture that is already there stays visible when loading it
  // again fails.
  if (data) return <Picture content={data} />;
  return isError ? byKey('image_not_loaded') : <CircularProgress aria-label={byKey('loading')} />;
}

export function Picture({ content }: { content: Blob }) {
  // The memo hands usePicture the same object for as long as the content is the same, not a new
  // one at each drawing.
  const { address } = usePicture(useMemo(() => ({ blob: content }), [content]));
  // Holds the very content that failed instead of a flag, so another picture gets its chance
  // without any reset.
  const [unreadable, setUnreadable] = useState<Blob>();
  if (unreadable === content) return byKey('image_not_loaded');
  return address && <img src={address} alt="" className={css.image} onError={() => setUnreadable(content)} />;
}
