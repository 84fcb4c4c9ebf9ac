import { analysis } from './analysis/analysis.ts';
import { articles } from './articles/articles.ts';
import { codebookChanges, codebooks } from './articles/codebooks.ts';
import { berths } from './berths/berths.ts';
import { income } from './berths/income.ts';
import type { Domain } from './core/domain.ts';
import { customers } from './customers/customers.ts';
import { documents } from './documents/documents.ts';
import { einvoices } from './einvoices/einvoices.ts';
import { approval } from './files/approval.ts';
import { files } from './files/files.ts';
import { savedFiles } from './files/savedFiles.ts';
import { moves } from './moves/moves.ts';
import { orders } from './orders/orders.ts';
import { cardTerminal } from './payments/cardTerminal.ts';
import { portal } from './portal/portal.ts';
import { tickets } from './portal/tickets.ts';
import { scanning } from './scanning/labels.ts';
import { externalSignIn } from './session/externalSignIn.ts';
import { session } from './session/session.ts';
import { storage } from './storage/storage.ts';
import { tasks } from './tasks/tasks.ts';
import { woex } from './woex/woex.ts';
import { shipyard } from './workorders/shipyard.ts';
import { workorders } from './workorders/workorders.ts';

/** The parts of the sample company. Each is seeded after those above it, whose data it may use. */
export const domains: Record<string, Domain> = {
  session,
  externalSignIn,
  cardTerminal,
  portal,
  tickets,
  tasks,
  codebooks,
  customers,
  articles,
  scanning,
  storage,
  orders,
  moves,
  woex,
  documents,
  einvoices,
  approval,
  files,
  workorders,
  shipyard,
  savedFiles,
  berths,
  income,
  analysis,
  codebookChanges,
};
