import { expect, test } from 'vitest';
import type { DocumentType } from '../../session/user.ts';
import {
  type ArchiveDocument,
  canSave,
  chooseClassification,
  clearClassification,
  currentFields,
  currentNote,
  enterField,
  isChanged,
  isUnsaved,
  type Known,
  newDocument,
  setNote,
  storedDocument,
  unreadableField,
  withKnown,
  withSaved,
} from './document.ts';

const number = { acVarName: 'acDoc1', acSetterDataType: 'ftString' };
const total = { acVarName: 'anXMLTotal', acSetterDataType: 'ftCurrency' };
const paid = { acVarName: 'acPaid', acSetterDataType: 'ftBoolean' };

const asOnServer = (acPaid = 'F', acNote = 'Na provjeri', anClassifIcationQid = 1) =>
  ({
    document: { anQid: 7, acNote, anClassifIcationQid },
    fields: [
      { ...number, acValue: '125' },
      { ...total, acValue: '12.5' },
      { ...paid, acValue: acPaid },
    ],
  }) as unknown as Known;

function opened(type = {} as Partial<DocumentType>) {
  const document = storedDocument(type as DocumentType, 7);
  document.change(() => ({ known: asOnServer() }));
  return document;
}

const values = ({ now }: ArchiveDocument) => currentFields(now()).map(({ acValue }) => acValue);

test("a colleague's changes stay when the document is saved, except where the user changed the same", () => {
  const document = opened();
  enterField(document, number, '126');
  enterField(document, paid, 'T');
  enterField(document, paid, 'F');
  document.change((state) => withKnown(state, asOnServer('T', 'Plaćeno u banci')));
  expect([values(document), currentNote(document.now())]).toEqual([['126', '12.5', 'T'], 'Plaćeno u banci']);
});

test('what is changed while the document is being saved is still to be saved', () => {
  const document = opened();
  setNote(document, 'Prvo');
  enterField(document, number, '126');
  const sent = document.now();
  setNote(document, 'Drugo');
  document.change((state) => withSaved(state, sent, { document: sent.known?.document }));
  expect([currentNote(document.now()), values(document)[0], isChanged(document.now())]).toEqual(['Drugo', '126', true]);
  setNote(document, 'Na provjeri');
  expect(isChanged(document.now())).toBe(false);
});

test('a number that cannot be read is a change and keeps the document from being saved; the old text is none', () => {
  const document = opened();
  enterField(document, total, '12,5 kn');
  expect([unreadableField(document.now())?.acVarName, isChanged(document.now())]).toEqual(['anXMLTotal', true]);
  enterField(document, total, '12,50');
  expect([unreadableField(document.now()), isChanged(document.now())]).toEqual([undefined, false]);
});

test('a field that is emptied under a new classification stays empty, whatever the server says meanwhile', () => {
  const document = opened();
  const template = [{ ...number, acDefaultValue: 'nema' }, paid];
  enterField(document, number, '');
  chooseClassification(document, { anQid: 2, acType: 'URA_ROBA', acTypeDesc: null }, template);
  expect(values(document)).toEqual(['nema', 'F']);
  enterField(document, number, '');
  document.change((state) => withKnown(state, asOnServer('T')));
  expect(values(document)).toEqual(['', 'T']);
});

test('a classification that was chosen by mistake takes its approvers with it when it is cleared', () => {
  const approver = { acVarName: 'anUserGroup1' };
  const document = opened();
  document.change(({ known = asOnServer() }) => ({
    known: {
      ...known,
      fields: [
        { ...number, acValue: '125' },
        { ...approver, acValue: '3' },
      ],
    },
  }));
  chooseClassification(document, { anQid: 2, acType: 'URA_ROBA', acTypeDesc: null }, [number, approver]);
  enterField(document, approver, '9');
  clearClassification(document);
  expect([values(document), isChanged(document.now())]).toEqual([['125', '3'], false]);
});

test('a new document needs a file, one in the queue another classification, or a file that failed after it', () => {
  const fresh = newDocument({} as DocumentType, [], []);
  setNote(fresh, 'Bilješka');
  expect([isUnsaved(fresh.now()), canSave(fresh.now(), fresh.type)]).toEqual([true, false]);

  const type = { functionality: 'TMN_DOCUMENTS_CLASSIFICATION_QUEUE' } as const;
  const queued = opened(type);
  setNote(queued, 'Bilješka');
  expect(canSave(queued.now(), queued.type)).toBe(false);
  chooseClassification(queued, { anQid: 2, acType: 'URA_ROBA', acTypeDesc: null }, []);
  expect(canSave(queued.now(), queued.type)).toBe(true);
  queued.change(() => ({ classification: undefined, isClassified: true }));
  expect(canSave(queued.now(), queued.type)).toBe(true);
});
