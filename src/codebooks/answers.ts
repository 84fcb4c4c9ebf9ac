import {
  THeSetItemCategPagedQuery,
  THeSetItemExtItemSubjByBarcodeParametrizedQuery,
  THeSetItemPagedQuery,
} from '../articles/articles.generated.ts';
import { THeStockSerialNosPagedParametrizedQuery } from '../articles/stock.generated.ts';
import { THeSetSubjContactForSubjectQuery } from '../customers/contacts.generated.ts';
import { THeSetSubjPagedQuery } from '../customers/customers.generated.ts';
import { THeSetDelMetsQuery, THeSetPayMetsQuery } from '../customers/methods.generated.ts';
import { THeSetSubjContactTPaUsersQuery } from '../customers/users.generated.ts';
import type { Operation } from '../server/operation.ts';
import type { DocumentType } from '../session/user.ts';
import type { Db } from '../storage/queries.ts';
import { articlePage, articleWithCode, categoryPage, serialPage } from './articles.ts';
import { contactsOf, customerPage, deliveryMethodRecords, erpUsers, payMethodRecords } from './customers.ts';

/** Answers an operation from the codebooks on the device, in the server's own form. */
type Answer<Result, Variables> = (db: Db, variables: Variables, type: DocumentType) => Promise<Result>;

const answers = new Map([
  answer(THeSetSubjPagedQuery, customerPage),
  answer(THeSetSubjContactForSubjectQuery, contactsOf),
  answer(THeSetSubjContactTPaUsersQuery, erpUsers),
  answer(THeSetPayMetsQuery, payMethodRecords),
  answer(THeSetDelMetsQuery, deliveryMethodRecords),
  answer(THeSetItemCategPagedQuery, categoryPage),
  answer(THeSetItemPagedQuery, articlePage),
  answer(THeSetItemExtItemSubjByBarcodeParametrizedQuery, articleWithCode),
  answer(THeStockSerialNosPagedParametrizedQuery, serialPage),
]);

function answer<Result, Variables>({ name }: Operation<Result, Variables>, find: Answer<Result, Variables>) {
  return [name, find as Answer<unknown, never>] as const;
}

export const answerTo = <Result, Variables>({ name }: Operation<Result, Variables>) =>
  answers.get(name) as Answer<Result, Variables> | undefined;
