import { dayAt } from '../core/days.ts';
import type { Seeding } from '../core/domain.ts';
import type { TMnDocument } from '../core/rows.generated.ts';
import { sampleMaterial } from '../documents/documentSeeds.ts';
import { documentTypes } from '../session/documentTypes.ts';
import { confirm, type Hand, reject, status } from './approval.ts';
import { classifications } from './classifications.ts';
import { pullInvoices, receiveInvoice } from './incomingInvoices.ts';
import { seedPapers } from './paperSeeds.ts';

/** Half a year of suppliers' invoices on their way through approval, and whatever other papers are worth keeping. */
export function seedFiles(seeding: Seeding) {
  const { store, random, today } = seeding;
  const { suppliers, buyers, workdays } = sampleMaterial(seeding);
  seedKinds();
  seedInvoices();
  seedPapers(seeding, suppliers, buyers);
  seedTasks();

  function seedKinds() {
    store.insertAll(
      'TPaSetDocType',
      documentTypes.map(({ type, acName }) => ({ acDocType: type, acName })),
    );
    const names = { received: 'Zaprimljen', inApproval: 'U odobravanju', confirmed: 'Potvrđen', rejected: 'Odbijen' };
    for (const acDocType of ['9000', '9100', '9200', '9300'])
      for (const [state, acName] of Object.entries(names)) {
        const acStatus = status[state as keyof typeof status];
        store.insert('TPaSetDocTypeStat', { acDocType, acStatus, acName, acFinished: state === 'confirmed' ? 'T' : 'F' });
      }
    for (const { fields, ...classification } of classifications) {
      store.insert('TMnSetClassification', classification);
      store.insertAll(
        'TMnSetClassificationMetaDatum',
        fields.map((field, index) => ({ ...field, anClassificationQid: classification.anQid, anSequence: (index + 1) * 10 })),
      );
    }
  }

  function seedInvoices() {
    // The last supplier is new: somebody has to classify their invoices.
    const kinds = ['URA_ROBA', 'URA_ROBA', 'URA_ROBA', 'URA_ROBA', 'URA_USLUGE', 'URA_ROBA', 'URA_OPREMA'];
    kinds.forEach((kind, index) => {
      const anClassificationQid = classifications.find(({ acType }) => acType === kind)?.anQid;
      store.insert('SubjectClassification', { acSubject: suppliers[index]?.acSubject ?? '', anClassificationQid });
    });
    const ages = workdays(60).filter((days) => days > 3);
    ages.forEach((age, index) => {
      const arrived = dayAt(today, -age, 7, random.between(0, 59));
      const isPaid = age > 30 && random.percent(85);
      const { document } = receiveInvoice({ store, me: null, at: arrived }, random, random.pick(suppliers), isPaid);
      if (document.acStatus === status.inApproval) decide(document, age, index % 12 === 9);
    });
    pullInvoices(store, random, dayAt(today, -3, 8));
  }

  /** Ana or Marko check the goods after two days, Petra the invoice after five. */
  function decide(document: TMnDocument, age: number, isWrong: boolean) {
    const buyer: Hand = { store, me: random.pick([1, 3]), at: dayAt(today, 2 - age, 10) };
    if (isWrong) return reject(buyer, document, random.pick(['Cijena nije prema ugovoru.', 'Roba nije zaprimljena.', 'Krivi primatelj.']));
    if (age < 8 && random.percent(60)) return;
    const checked = confirm(buyer, document, random.pick([undefined, undefined, 'Roba zaprimljena.', 'Provjereno s otpremnicom.']));
    if (checked.acStatus === status.inApproval && age > 12) confirm({ store, me: 4, at: dayAt(today, 5 - age, 13) }, checked);
  }

  /** Tasks apart from the approval of invoices. */
  function seedTasks() {
    const contracts = store.rows('TMnDocument', { where: { acTitle: { startsWith: 'Ugovor o dobavi' } }, first: 2 });
    const tasks = [
      { anUserId: 1, acName: 'Dogovoriti nove uvjete dobave', acComments: 'Ugovori istječu ove godine.', documents: contracts },
      { anUserId: 4, acName: 'Produljiti ugovor', acTitle: contracts[0]?.acTitle, documents: contracts.slice(0, 1) },
      { anUserId: 4, acName: 'Zaključiti mjesec', acDescription: 'Svi ulazni računi moraju biti proknjiženi.', documents: [] },
      { anUserId: 2, acName: 'Nazvati kupca zbog reklamacije', documents: [] },
    ];
    tasks.forEach(({ documents, ...task }, index) => {
      const given = dayAt(today, -index - 1, 9);
      const { anQid: anTaskQid } = store.insert('TPaWorkflowTaskInstance', { ...task, adCreatedOn: given, adTimeIns: given });
      for (const { anQid } of documents) store.insert('TMnLinkDocumentsWf', { anTaskQid, anDocumentQid: anQid });
    });
  }
}
