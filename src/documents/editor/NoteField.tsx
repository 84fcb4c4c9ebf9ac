import { useRef } from 'react';
import { CameraButton } from '../../scanning/camera/CameraButton.tsx';
import { codeIntoNote } from '../../scanning/codeIntoNote.ts';
import { parseBarcode } from '../../scanning/codes/barcode.ts';
import type { ScannedCode } from '../../scanning/codes/symbologies.ts';
import { refuseScan } from '../../scanning/scans.ts';
import type { DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { TextField, type TextFieldProps } from '../../ui/fields/TextField.tsx';

interface NoteFieldProps extends Pick<TextFieldProps, 'value' | 'onChange' | 'rules' | 'maxLines' | 'data-testid'> {
  type: DocumentType;
}

/** The note of a document or a line. Codes go into it when they are scanned while the user writes there, or with its own button. */
export function NoteField({ type, ...field }: NoteFieldProps) {
  const note = useRef<HTMLInputElement>(null);
  const write = (scanned: ScannedCode) => {
    const code = parseBarcode(scanned, { skipGS1: type.skipGS1BarcodeCheck ?? false });
    if (!code) return refuseScan(byKey('barcode_not_read'));
    note.current?.focus();
    codeIntoNote(code.gtin, note.current);
  };
  return (
    <TextField {...field} ref={note} name="note" label={byKey('note')} minLines={3} end={<CameraButton tabIndex={-1} onScan={write} />} />
  );
}
