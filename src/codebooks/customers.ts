/*
 * Answers questions about customers, contacts, users and methods from the device's database, in
 * the shape of the server's answers. `customerPage` filters, sorts and cuts the page in one
 * statement, then fetches the payers and towns that its rows name and joins them in memory. The
 * others each need a single lookup through `recordsWith`. Fields that the device lacks are filled
 * in, mostly with null, so that callers find them in either answer.
 */
import { sql } from 'kysely';
import type { Customer } from '../customers/customer.ts';
import type {
  THeSetSubjContactForSubjectQuery as Contacts,
  THeSetSubjContactForSubjectQueryVariables as ContactVariables,
  THeSetDelMetsQuery as DeliveryMethods,
  THeSetSubjContactTPaUsersQuery as ErpUsers,
  THeSetPayMetsQuery as PayMethods,
  THeSetSubjPagedQuery,
  THeSetSubjPagedQueryVariables,
} from '../server/types.generated.ts';
import type { Db } from '../storage/queries.ts';
import { removeDiacritics } from '../text/strings.ts';
import { byIndex, contains, distinctTexts, offsetOf, pageLength, pageOf, recordsWith, type ServerRecord, serverRecord } from './records.ts';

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

/**
 * What is stored is spread after the nulls and wins over them. A missing number of days becomes 0.
 */
const complete = (customer: ServerRecord<'pantheonTHeSetSubj'>) => ({
  ...unknown,
  ...customer,
  anDaysForPayment: customer.anDaysForPayment ?? 0,
});

const unknownContact = { adTimeIns: null, acFunction: null, anQid: 0, addresses: null };

/** Customers and suppliers by a part of their code, name, address or tax number, in the order of their names. */
export async function customerPage(db: Db, variables: THeSetSubjPagedQueryVariables): Promise<THeSetSubjPagedQuery> {
  const { search, anClerk, anClerks } = variables;
  // The search text loses its diacritics because the sanitized columns have none: 'cvor' finds
  // "Čvor". A blank text limits nothing. SQLite refuses a statement whose `indexed by` index it
  // can't use, so change these conditions and the index together. Sorting by code after the name
  // keeps customers of the same name in a fixed order across pages.
  let found = db
    .selectFrom(byIndex('pantheonTHeSetSubj', 'customer', 'customerSearch'))
    .selectAll('customer')
    .where('customer.acActive', '=', 'T')
    .where('customer.acSubject', '<>', '')
    .where(
      contains(removeDiacritics(search ?? ''), [
        'customer.acName2Sanitized',
        'customer.acSubjectSanitized',
        'customer.acAddressSanitized',
        'customer.acPin',
      ]),
    )
    .orderBy(sql`ac_name2_sanitized collate nocase`)
    .orderBy('customer.acSubjectSanitized');
  // These must match exactly once the asked value is trimmed: ' K2 ' finds K2. An empty or missing
  // value sets no condition.
  for (const column of ['acFieldSa', 'acSupplier', 'acBuyer', 'acWarehouse', 'acSubject'] as const) {
    const value = variables[column]?.trim();
    if (value) found = found.where(`customer.${column}`, '=', value);
  }
  // Users who see only their own customers may see some colleagues' too.
  const clerks = anClerk == null ? [] : [anClerk, ...[anClerks ?? []].flat()];
  // `anClerks` counts only together with `anClerk`: 1 with [7] gives clerks 1 and 7, but [7] alone
  // leaves the list empty and shows all customers.
  if (clerks.length) {
    // A customer belongs to a clerk also through its payer, so one with clerk 3 is found for clerk
    // 7 if clerk 7 has the payer.
    found = found.where(({ or, eb, exists, selectFrom }) => {
      const payer = selectFrom('pantheonTHeSetSubj as payer').whereRef('payer.acSubject', '=', 'customer.acPayer');
      return or([eb('customer.anClerk', 'in', clerks), exists(payer.select('payer.acSubject').where('payer.anClerk', 'in', clerks))]);
    });
  }
  const rows = await found.limit(pageLength(variables)).offset(offsetOf(variables)).execute();

  // Payers come before places, because their post codes are looked up in the same statement as the
  // customers'. If no row names a payer, `recordsWith` returns an empty list without asking the
  // database.
  const payers = await recordsWith(db, 'pantheonTHeSetSubj', { acSubject: distinctTexts(rows, 'acPayer') });
  const places = await recordsWith(db, 'pantheonTHeSetPostCode', { acPost: distinctTexts([...rows, ...payers], 'acPost') });
  // Null if the customer has no post code or the device doesn't know the place.
  const placeOf = (customer: { acPost: string | null }) => {
    const place = places.find(({ acPost }) => acPost === customer.acPost);
    return place ? { ...place, anLatitude: null, anLongitude: null } : null;
  };
  // The rows come straight from the statement and still need `serverRecord`; the payers have been
  // through it in `recordsWith`.
  const customers = rows.map((row): Customer => {
    const payer = payers.find(({ acSubject }) => acSubject === row.acPayer);
    return {
      ...complete(serverRecord('pantheonTHeSetSubj', row)),
      acPostNavigation: placeOf(row),
      acPayerNavigation: payer ? { ...complete(payer), acPostNavigation: placeOf(payer) } : null,
    };
  });
  // A page of exactly `first` rows claims that another follows, even if that one turns out empty.
  return { tHeSetSubjPagedParametrizedDto: pageOf(customers, variables) };
}

/** The people whom a customer's documents can name. The customer's own entry among them, number 0, is no person. */
export async function contactsOf(db: Db, { acSubject }: ContactVariables): Promise<Contacts> {
  // The condition is added behind the others, so it begins with `and`, and it names the column as
  // the database does.
  const contacts = await recordsWith(db, 'pantheonTHeSetSubjContact', { acSubject: acSubject.trim(), acActive: 'T' }, sql`and an_no <> 0`);
  return { tHeSetSubjContact: contacts.map((contact) => ({ ...unknownContact, ...contact, tHeSetSubjContactAddresses: null })) };
}

/** The users of the ERP. */
export async function erpUsers(db: Db): Promise<ErpUsers> {
  const users = await recordsWith(db, 'pantheonTHeSetSubjContact', { acActive: 'T' }, sql`and ac_user_id is not null`);
  return { tHeSetSubjContact: users.map((user) => ({ ...unknownContact, ...user })) };
}

export const payMethodRecords = async (db: Db): Promise<PayMethods> => ({
  tHeSetPayMets: await recordsWith(db, 'pantheonTHeSetPayMet', { acIsPosTerminal: 'T' }),
});

/**
 * An empty table gives an empty list, not an error, so a caller can tell that the device has none.
 */
export const deliveryMethodRecords = async (db: Db): Promise<DeliveryMethods> => ({
  tHeSetDelMet: await recordsWith(db, 'pantheonTHeSetDelMet', { acActive: 'T' }),
});
