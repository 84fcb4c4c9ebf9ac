import type { Kysely } from 'kysely';
import type { Customer } from '../../customers/customer.ts';
import type { THeSetSubjPagedQuery, THeSetSubjPagedQueryVariables } from '../../server/types.generated.ts';
import type { Schema } from '../../storage/schema.ts';
import { byIndex, contains, offsetOf, pageOf, serverRecord, textsOf } from './records.ts';

type Db = Kysely<Schema>;

/** The device doesn't know these of a customer. */
const unknown = {
  anLatitude: null,
  anLongitude: null,
  acPhone: null,
  acFax: null,
  acHttpPath: null,
  acPayMethod: null,
  acBuyerLimitCtrl: null,
  anLimit: null,
  tHeSetSubjContactAcSubjectNavigations: null,
  anClerkNavigation: null,
  acPayMethodNavigation: null,
};

/** Customers and suppliers by a part of their code, name or address, in the order of their names. */
export async function customerPage(db: Db, variables: THeSetSubjPagedQueryVariables): Promise<THeSetSubjPagedQuery> {
  const { search, anClerk, anClerks } = variables;
  let found = db
    .selectFrom(byIndex('pantheonTHeSetSubj', 'customer', 'customerSearch'))
    .selectAll('customer')
    .where('customer.acActive', '=', 'T')
    .where('customer.acSubject', '<>', '')
    .where(contains(search, ['customer.acName2Sanitized', 'customer.acSubjectSanitized', 'customer.acAddressSanitized']))
    .orderBy('customer.acName2Sanitized')
    .orderBy('customer.acSubjectSanitized');
  for (const column of ['acFieldSa', 'acSupplier', 'acBuyer', 'acSubject'] as const) {
    const value = variables[column]?.trim();
    if (value) found = found.where(`customer.${column}`, '=', value);
  }
  // Whoever sees only his own customers may see some colleagues' too.
  const clerks = anClerk == null ? [] : [anClerk, ...[anClerks ?? []].flat()];
  if (clerks.length) {
    found = found.where(({ or, eb, exists, selectFrom }) => {
      const payer = selectFrom('pantheonTHeSetSubj as payer').whereRef('payer.acSubject', '=', 'customer.acPayer');
      return or([eb('customer.anClerk', 'in', clerks), exists(payer.select('payer.acSubject').where('payer.anClerk', 'in', clerks))]);
    });
  }
  const rows = await found
    .limit(variables.first ?? -1)
    .offset(offsetOf(variables))
    .execute();

  const payers = await db.selectFrom('pantheonTHeSetSubj').selectAll().where('acSubject', 'in', textsOf(rows, 'acPayer')).execute();
  const places = await db.selectFrom('pantheonTHeSetPostCode').selectAll().where('acPost', 'in', textsOf(rows, 'acPost')).execute();
  const recordOf = (row: (typeof rows)[number]) => ({
    ...unknown,
    ...serverRecord('pantheonTHeSetSubj', row),
    anDaysForPayment: row.anDaysForPayment ?? 0,
  });
  const customers = rows.map((row): Customer => {
    const place = places.find(({ acPost }) => acPost === row.acPost);
    const payer = payers.find(({ acSubject }) => acSubject === row.acPayer);
    return {
      ...recordOf(row),
      acPostNavigation: place ? { ...serverRecord('pantheonTHeSetPostCode', place), anLatitude: null, anLongitude: null } : null,
      acPayerNavigation: payer ? { ...recordOf(payer), acPostNavigation: null } : null,
    };
  });
  return { tHeSetSubjPagedParametrizedDto: pageOf(customers, variables) };
}
