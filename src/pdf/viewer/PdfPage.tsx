import MoreIcon from '@mui/icons-material/MoreVert';
import ZoomInIcon from '@mui/icons-material/ZoomIn';
import ZoomOutIcon from '@mui/icons-material/ZoomOut';
import LinearProgress from '@mui/material/LinearProgress';
import { useEffect, useEffectEvent, useState } from 'react';
import type { Email } from '../../device/sharing/share.ts';
import { reportError } from '../../reports/reports.ts';
import { turns } from '../../server/turns.ts';
import { useUser } from '../../session/session.ts';
import { asReadableKey } from '../../text/documentKey.ts';
import { byKey } from '../../text/texts.ts';
import { type Action, ActionButtons } from '../../ui/actions.tsx';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { showError } from '../../ui/dialogs/messages.tsx';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { HasWayBack } from '../../ui/frames/wayBack.tsx';
import { useBackGuard } from '../../ui/navigation.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { heldZoom } from '../../ui/zoom/usePinch.ts';
import { askForSignature } from '../signing/askForSignature.tsx';
import css from './PdfPage.module.css';
import { PdfView } from './PdfView.tsx';
import { actOn } from './pdfActions.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** Answers the signed document. */
    pdf: PageProps<PdfPageProps, PdfSignatureResult>;
  }
}

export interface PdfPageProps {
  /** The document's key. */
  name?: string;
  customTitle?: string;
  /** Without it, `createPDFUsing` makes the first one. */
  file?: File;
  /** Writes the document with a signature, or without one. */
  createPDFUsing?: (signature?: Uint8Array) => Promise<File>;
  /** The user is asked for a signature, and leaves by the buttons for it, unless `allowBack` says otherwise. */
  allowSign?: boolean;
  allowBack?: boolean;
  /** The document may count as signed without a signature. */
  saveUnsignedAsSignedPdf?: boolean;
  /** Going on without signing answers the document without a signature; only going back answers nothing. */
  canStayUnsigned?: boolean;
  existingSignature?: Uint8Array;
  /** The document isn't finished yet, and the sheet to sign on says so. */
  isTemporarySignature?: boolean;
  /** Only a signed document leaves the app. */
  requireSignatureToSend?: boolean;
  /** Nothing can be done with the document but look at it. */
  allowDocumentActions?: boolean;
  /** Offers to send the document with this e-mail. */
  email?: Email;
}

/** The paper with which the user has gone on. */
interface PdfSignatureResult {
  signature?: Uint8Array;
  /** With the signature in its place. */
  pdf: File;
  unsignedSavedAsSigned: boolean;
}

/** Shows a document on paper, and has it signed. Answers nothing when nobody signed. */
export default function PdfPage(props: PdfPageProps & { close: (result?: PdfSignatureResult) => void }) {
  const { name, customTitle, allowSign, allowBack = !allowSign, allowDocumentActions = true, email, close } = props;
  const { file, signature, failed, write } = usePaper(props);
  const [zoom, setZoom] = useState(1);
  const [view, setView] = useState(0);
  const company = useUser()?.companySettings;
  useBackGuard(async () => allowBack);

  const countsUnsigned = !!props.saveUnsignedAsSignedPdf;
  const mayLeaveApp = !props.requireSignatureToSend || !!signature || countsUnsigned;

  const sign = async () => {
    const drawn = await askForSignature({ isTemporary: props.isTemporarySignature });
    if (drawn && !(await withOverlay(() => write(drawn.signature)))) await showError(byKey('pdf_not_signed'));
  };
  const accept = (pdf: File) => close({ signature, pdf, unsignedSavedAsSigned: !signature });
  const isAnswered = countsUnsigned || !!props.canStayUnsigned;
  const goOn = async () => {
    if (!isAnswered || !file) return close();
    const pdf = signature ? await withOverlay(() => write()) : file;
    if (pdf) close({ pdf, unsignedSavedAsSigned: countsUnsigned });
  };
  /** The paper isn't there yet: nobody can go on without the copy that counts. */
  const isAwaited = isAnswered && !file && !failed;

  const actions: Action[] = [
    { id: 'zoom_in', icon: <ZoomInIcon />, run: () => setZoom(heldZoom(zoom + 0.25)) },
    { id: 'zoom_out', icon: <ZoomOutIcon />, run: () => setZoom(heldZoom(zoom - 0.25)) },
    {
      id: 'document_actions',
      icon: <MoreIcon />,
      when: allowDocumentActions && mayLeaveApp && !!file,
      run: () => file && actOn(file, { email, reload: () => setView(view + 1) }),
    },
  ];
  return (
    <HasWayBack value={allowBack}>
      <PageFrame
        wide
        data-testid="pdf_page"
        title={customTitle ?? byKey('create_pdf')}
        subtitle={customTitle || !name ? undefined : asReadableKey(name, company)}
        actions={<ActionButtons actions={actions} />}
        strip={!mayLeaveApp && <p className={css.condition}>{byKey('pdf_must_be_signed_before_sending')}</p>}
        bottom={
          allowSign && (
            <>
              <BigMaterialButton
                text={byKey(signature ? 'repeat' : 'sign')}
                color={signature ? 'inherit' : 'primary'}
                data-testid="sign_pdf"
                onClick={sign}
              />
              {(signature || countsUnsigned) && (
                <BigMaterialButton text={byKey('ok')} color="success" data-testid="accept_pdf" onClick={file && (() => accept(file))} />
              )}
            </>
          )
        }
      >
        {allowSign && (
          <div className={css.top}>
            <BigMaterialButton
              text={byKey('continue_without_signing')}
              color="error"
              data-testid="continue_without_signing"
              onClick={isAwaited ? undefined : goOn}
            />
          </div>
        )}
        {file && <PdfView key={view} file={file} zoom={zoom} onZoom={setZoom} />}
        {!file && failed && <ErrorBox text={byKey('pdf_not_made')} onRetry={() => write(props.existingSignature)} />}
        {!file && !failed && <LinearProgress aria-label={byKey('loading')} />}
      </PageFrame>
    </HasWayBack>
  );
}

/** A signature counts only together with the PDF that shows it: when that can't be made, both stay as they were. */
function usePaper({ file, createPDFUsing, existingSignature: given }: PdfPageProps) {
  const existingSignature = given?.length ? given : undefined;
  const [paper, setPaper] = useState({ file, signature: file && existingSignature });
  const [failed, setFailed] = useState(false);
  // Who signs before the first paper is there gets theirs after it.
  const [inTurn] = useState(turns);
  const write = (signature?: Uint8Array) =>
    inTurn(async () => {
      setFailed(false);
      try {
        const written = await createPDFUsing?.(signature);
        if (written) setPaper({ file: written, signature });
        return written;
      } catch (error) {
        reportError(error);
        setFailed(true);
      }
    });
  const writeFirst = useEffectEvent(() => void (paper.file || write(existingSignature)));
  useEffect(() => writeFirst(), []);
  return { ...paper, failed, write };
}
