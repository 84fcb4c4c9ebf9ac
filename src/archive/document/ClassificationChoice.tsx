import {
  type ArchiveDocument,
  type Classification,
  chooseClassification,
  clearClassification,
  isQueue,
  partnerOf,
  setForPartner,
  useDocument,
} from '../../files/document/document.ts';
import { GetTMnDocumentsCountQuery } from '../../files/documents.generated.ts';
import { GetClassificationMetadataQuery, GetTMnClassificationsQuery } from '../../files/metadata.generated.ts';
import { classifications } from '../../files/pickClassification.ts';
import { handledQuery } from '../../server/handled.ts';
import { useAnswer } from '../../server/useAnswer.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { byKey } from '../../text/texts.ts';
import { confirm } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { stayingHere } from '../../ui/navigation.tsx';
import { SettingsCheckbox, SettingsNavigationButton } from '../../ui/rows/settings.tsx';

/** The classification of a document. Later documents of the same partner can get it too. */
export function ClassificationChoice({ document }: { document: ArchiveDocument }) {
  const chosen = useDocument(document, (state) => state.classification);
  const saved = useSavedClassification(document);
  const partner = useDocument(document, partnerOf);
  const shown = chosen ?? saved;
  return (
    <div>
      <SettingsNavigationButton
        data-testid="classification-picker"
        title={byKey('document_classification')}
        value={shown ? shown.acType : byKey(isQueue(document.type) ? 'required' : 'choose_something')}
        note={shown?.acTypeDesc ?? undefined}
        onClick={() => choose(document)}
        onClear={chosen && (() => clearClassification(document))}
      />
      {partner && (
        <SettingsCheckbox
          title={`${byKey('remember_subject_classification_mapping')} (${partner})`}
          value={!!chosen?.isRemembered}
          disabled={!chosen}
          onChange={(isTicked) => rememberFor(document, partner, isTicked === true)}
        />
      )}
    </div>
  );
}

/** The classification that a document has got since it was opened, from the user or a colleague. It stays open when a file wasn't saved. */
function useSavedClassification(document: ArchiveDocument): Pick<Classification, 'acType' | 'acTypeDesc'> | undefined {
  const anQid = useDocument(document, ({ isClassified, known }) => (isClassified ? known?.document?.anClassifIcationQid : undefined));
  const { data } = useAnswer(GetTMnClassificationsQuery, { cTypeStartsWith: '' }, { enabled: !!anQid });
  if (!anQid) return;
  return data?.tMnSetClassifications?.find((each) => each?.anQid === anQid) ?? { acType: null, acTypeDesc: null };
}

async function choose(document: ArchiveDocument) {
  const { type } = document;
  const state = document.now();
  const present = state.known?.document?.anClassifIcationQid;
  const all = await classifications(type.showAllDMSDocumentsForURAClassifications ? 'URA_' : '');
  if (!all) return;
  const others = all.filter(({ anQid }) => anQid !== present);
  const picked = await showOptionPicker(byKey('select_classification'), others, ({ acType }) => acType, {
    mapToSubtitle: ({ acTypeDesc }) => acTypeDesc,
  });
  if (!picked) return;
  const { tMnClassificationMetaData: template } = await handledQuery(GetClassificationMetadataQuery, { nQId: picked.anQid });
  chooseClassification(document, picked, withoutNulls(template));
}

/** Later documents of the partner get the same classification. If the partner has other ones now, the user says whether those get it too. */
async function rememberFor(document: ArchiveDocument, partner: string, isRemembered: boolean) {
  const { type } = document;
  const state = document.now();
  setForPartner(document, { isRemembered, forOthers: false });
  const nClassificationQId = state.known?.document?.anClassifIcationQid;
  if (!isRemembered || !nClassificationQId) return;
  const isHere = stayingHere();
  const variables = { documentTypeId: type.id, nClassificationQId, acSubject: partner };
  // The user waits for the question: a save before it would leave the others as they are.
  const { tMnDocumentsCount: count } = await handledQuery(GetTMnDocumentsCountQuery, variables);
  // One of them is this document.
  if (count < 2 || !isHere()) return;
  const forOthers = (await confirm(byKey('reclassify_subject_documents_confirm', count, partner))) === true;
  setForPartner(document, { isRemembered, forOthers });
}
