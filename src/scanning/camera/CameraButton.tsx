import BarcodeIcon from '@mui/icons-material/QrCodeScanner';
import Badge from '@mui/material/Badge';
import IconButton from '@mui/material/IconButton';
import { useEffect, useState } from 'react';
import { byKey } from '../../text/texts.ts';
import type { ScannedCode } from '../codes/symbologies.ts';
import { hasHardware, scanBarcode } from './camera.ts';

interface CameraButtonProps {
  /** How many codes were scanned already. */
  count?: number;
  onScan: (scanned: ScannedCode) => unknown;
}

/** Scans with the camera, where the device has one. */
export function CameraButton({ count = 0, onScan }: CameraButtonProps) {
  const [hasCamera, setHasCamera] = useState(false);
  useEffect(() => void hasHardware().then(setHasCamera), []);
  if (!hasCamera) return null;
  const scan = async () => {
    const scanned = await scanBarcode();
    if (scanned) onScan(scanned);
  };
  return (
    <IconButton color="inherit" aria-label={byKey('camera_scanning')} title={byKey('camera_scanning')} onClick={scan}>
      <Badge badgeContent={count} color="primary">
        <BarcodeIcon />
      </Badge>
    </IconButton>
  );
}
