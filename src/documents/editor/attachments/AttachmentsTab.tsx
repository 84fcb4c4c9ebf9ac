import FileIcon from '@mui/icons-material/InsertDriveFileOutlined';
import CircularProgress from '@mui/material/CircularProgress';
import { useMemo, useState } from 'react';
import { pickAnyFiles } from '../../../files/pickAnyFiles.tsx';
import { apiAddress } from '../../../server/api.ts';
import { useServer } from '../../../server/environment.ts';
import { failureText } from '../../../server/failure.ts';
import { requestHeaders } from '../../../server/transport.ts';
import { useAnswer } from '../../../server/useAnswer.ts';
import { withoutNulls } from '../../../server/withoutNulls.ts';
import { byKey } from '../../../text/texts.ts';
import { BigMaterialButton } from '../../../ui/buttons.tsx';
import { confirm } from '../../../ui/dialogs/messages.tsx';
import { ErrorBox } from '../../../ui/frames/ErrorBox.tsx';
import { usePicture } from '../../../ui/frames/pictures.tsx';
import { open } from '../../../ui/navigation.tsx';
import { PictureTile } from '../../../ui/rows/PictureTile.tsx';
import { GetTHeDocsAcPhoneUIDQuery } from '../../attachments.generated.ts';
import type { OpenDocument } from '../openDocument.ts';
import css from './AttachmentsTab.module.css';
import { attach, detach } from './attach.ts';

/** Photos and files that belong to the document. They lie on the server from the moment on in which they are added. */
export function AttachmentsTab({ document }: { document: OpenDocument }) {
  const acPhoneUID = document.now().uid ?? '';
  const { data, error, refetch, isLoading } = useAnswer(GetTHeDocsAcPhoneUIDQuery, { acPhoneUID });
  const attachments = withoutNulls(data?.tHeDocs);

  const add = async () => attach(await pickAnyFiles(), document, refetch);
  const remove = async (anQId: number) => {
    if (!(await confirm(byKey('are_you_sure_you_want_to_delete_this_image'), { destructive: true }))) return;
    await detach(anQId, acPhoneUID);
    await refetch();
  };

  return (
    <div className={css.page}>
      {error && <ErrorBox text={failureText(error)} onRetry={refetch} />}
      {!error && !isLoading && !attachments.length && <ErrorBox text={byKey('no_attachments')} warning onRetry={refetch} />}
      <div className={css.grid}>
        {isLoading && <CircularProgress />}
        {attachments.map(({ anQid }) => (
          <Attachment key={anQid} anQid={anQid} onDelete={() => remove(anQid)} />
        ))}
      </div>
      <BigMaterialButton text={byKey('add_attachment')} data-testid="add-attachment-button" fullWidth onClick={add} />
    </div>
  );
}

function Attachment({ anQid, onDelete }: { anQid: number; onDelete: () => unknown }) {
  const basePath = useServer((state) => state.basePath);
  const picture = useMemo(
    () => ({ url: `${apiAddress(basePath, 'THeDocs')}?anQid=${anQid}`, headers: requestHeaders() }),
    [basePath, anQid],
  );
  const { address, share, failed } = usePicture(picture);
  const [isOther, setIsOther] = useState(false);
  return (
    <PictureTile data-testid={`attachment-${anQid}`} onClick={isOther ? undefined : () => open('image', { picture })} onDelete={onDelete}>
      {isOther && (
        <>
          <FileIcon fontSize="large" />
          {byKey('file_that_is_no_picture')}
        </>
      )}
      {!isOther && address && <img src={address} alt="" onError={() => setIsOther(true)} />}
      {!address && !failed && <CircularProgress variant={share ? 'determinate' : 'indeterminate'} value={share * 100} />}
    </PictureTile>
  );
}
