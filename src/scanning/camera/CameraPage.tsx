import ArrowBackIcon from '@mui/icons-material/ArrowBack';
import FlashOnIcon from '@mui/icons-material/FlashOn';
import IconButton from '@mui/material/IconButton';
import { type CSSProperties, useEffect, useEffectEvent, useRef, useState } from 'react';
import { dprint } from '../../reports/log.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { colors } from '../../ui/theme.ts';
import type { ScannedCode } from '../codes/symbologies.ts';
import { useScans } from '../scans.ts';
import css from './CameraPage.module.css';
import { openCamera, prepareSearch } from './viewfinder.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** Answers the code that the user scanned. */
    camera: PageProps<object, ScannedCode>;
  }
}

/** Shows what the camera sees and closes with the first code in it. */
export default function CameraPage({ close }: PageTable['camera']) {
  const [camera, setCamera] = useState<MediaStreamTrack>();
  const [failure, setFailure] = useState<TextKey>();
  useScans((text, symbology) => close({ text, symbology }));
  return (
    <main className={css.screen}>
      {failure ? (
        <div className={css.failure}>
          <ErrorBox text={byKey(failure)} onRetry={() => setFailure(undefined)} />
        </div>
      ) : (
        <Viewfinder onStart={setCamera} onCode={close} onFailure={setFailure} />
      )}
      <footer className={css.bar}>
        <IconButton color="inherit" aria-label={byKey('back')} onClick={() => close()}>
          <ArrowBackIcon />
        </IconButton>
        <h1>{byKey('scan_barcode')}</h1>
        {camera && !failure && <Torch key={camera.id} camera={camera} />}
      </footer>
    </main>
  );
}

interface ViewfinderProps {
  onStart: (camera: MediaStreamTrack | undefined) => void;
  onCode: (code: ScannedCode | undefined) => void;
  onFailure: (reason: TextKey) => void;
}

function Viewfinder({ onStart, onCode, onFailure }: ViewfinderProps) {
  const screen = useRef<HTMLVideoElement>(null);

  const watch = useEffectEvent(async (signal: AbortSignal) => {
    const video = screen.current as HTMLVideoElement;
    try {
      const findCode = prepareSearch(signal);
      video.srcObject = await openCamera(signal);
      await video.play();
      const [camera] = (video.srcObject as MediaStream).getVideoTracks();
      camera?.addEventListener('ended', () => onFailure('camera_not_working'));
      onStart(camera);
      const code = await findCode(video);
      if (!signal.aborted) onCode(code);
    } catch (error) {
      if (signal.aborted) return;
      dprint('Scanning with the camera failed', error);
      onFailure(error instanceof DOMException && error.name === 'NotAllowedError' ? 'camera_not_allowed' : 'camera_not_working');
    }
  });

  useEffect(() => {
    const leaving = new AbortController();
    void watch(leaving.signal);
    return () => leaving.abort();
  }, []);

  return <video ref={screen} muted playsInline />;
}

function Torch({ camera }: { camera: MediaStreamTrack }) {
  const [isOn, setIsOn] = useState(false);
  // Browsers know the torch, the language's own types don't.
  const { torch: exists } = camera.getCapabilities() as { torch?: boolean };
  if (!exists) return;
  const toggle = async () => {
    await camera.applyConstraints({ advanced: [{ torch: !isOn } as MediaTrackConstraintSet] });
    setIsOn(!isOn);
  };
  return (
    <IconButton
      className={css.torch}
      style={{ '--torch': colors.orange } as CSSProperties}
      aria-label={byKey('torch')}
      aria-pressed={isOn}
      onClick={toggle}
    >
      <FlashOnIcon />
    </IconButton>
  );
}
