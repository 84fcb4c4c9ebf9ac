import BarcodeIcon from '@mui/icons-material/QrCodeScanner';
import Badge from '@mui/material/Badge';
import { useEffect, useState } from 'react';
import { ActionButtons } from '../../ui/actions.tsx';
import type { ScannedCode } from '../codes/symbologies.ts';
import { hasHardware, scanBarcode } from './camera.ts';

interface CameraButtonProps {
  /** How many codes were scanned already. */
  count?: number;
  /** -1 where it belongs to a field. */
  tabIndex?: number;
  onScan: (scanned: ScannedCode) => unknown;
}

/** Scans with the camera, where the device has one. */
export function CameraButton({ count = 0, tabIndex, onScan }: CameraButtonProps) {
  const [hasCamera, setHasCamera] = useState(false);
  useEffect(() => void hasHardware().then(setHasCamera), []);
  if (!hasCamera) return null;
  const scan = async () => {
    const scanned = await scanBarcode();
    if (scanned) onScan(scanned);
  };
  const icon = (
    <Badge badgeContent={count} color="primary">
      <BarcodeIcon />
    </Badge>
  );
  return <ActionButtons tabIndex={tabIndex} actions={[{ id: 'camera_scanning', icon, run: scan }]} />;
}
