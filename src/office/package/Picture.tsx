import { type CSSProperties, useEffect, useState } from 'react';

/** A picture out of a file, as long as it is in sight. One that the browser can't draw is left out. */
export function Picture({ content, style }: { content: Blob | undefined; style?: CSSProperties }) {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    if (!content) return;
    const address = URL.createObjectURL(content);
    setAddress(address);
    return () => URL.revokeObjectURL(address);
  }, [content]);
  return address && <img src={address} alt="" decoding="async" style={style} onError={() => setAddress(undefined)} />;
}
