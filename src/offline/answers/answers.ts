import type { Kysely } from 'kysely';
import { THeSetSubjPagedQuery } from '../../customers/customers.generated.ts';
import type { Operation } from '../../server/operation.ts';
import type { DocumentType } from '../../session/user.ts';
import type { Schema } from '../../storage/schema.ts';
import { customerPage } from './customers.ts';

/** Answers an operation from the codebooks on the device, in the server's own form. */
type Answer<Result, Variables> = (db: Kysely<Schema>, variables: Variables, type: DocumentType) => Promise<Result>;

const answers = new Map([answer(THeSetSubjPagedQuery, customerPage)]);

function answer<Result, Variables>({ name }: Operation<Result, Variables>, find: Answer<Result, Variables>) {
  return [name, find as Answer<unknown, never>] as const;
}

export const answerTo = <Result, Variables>({ name }: Operation<Result, Variables>) =>
  answers.get(name) as Answer<Result, Variables> | undefined;
