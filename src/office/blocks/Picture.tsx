import { type CSSProperties, useEffect, useState } from 'react';
import type { PictureContent } from '../package/drawing.ts';

/** A picture out of a file, as long as it is in sight. One that the browser can't draw is left out. */
export function Picture({ picture: { content, cut }, style }: { picture: PictureContent; style?: CSSProperties }) {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    if (!content) return;
    const address = URL.createObjectURL(content);
    setAddress(address);
    return () => URL.revokeObjectURL(address);
  }, [content]);
  if (!address) return;
  const objectViewBox = cut && `inset(${cut.map((side) => `${side}%`).join(' ')})`;
  // A photo that was taken upright says so, but office programs turn it by themselves.
  const ownStyle: CSSProperties = { objectViewBox, imageOrientation: 'none' };
  return (
    <img loading="lazy" decoding="async" src={address} alt="" style={{ ...style, ...ownStyle }} onError={() => setAddress(undefined)} />
  );
}
