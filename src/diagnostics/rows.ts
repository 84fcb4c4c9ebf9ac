/*
 * Describes the diagnostics menu as data: each row has a title, perhaps a role, and one effect. An
 * effect opens a page by name or calls a function, mostly one from trials.ts or a readout. The
 * rows are built afresh for each call of rowsFor, which then keeps those that the user may see.
 */
import { scrub } from '../reports/scrub.ts';
import { currentUser } from '../session/session.ts';
import { hasRole, type User } from '../session/user.ts';
import type { Tree } from '../text/records/tree.ts';
import { byKey, type TextKey } from '../text/texts.ts';
import { open, type PlainPage } from '../ui/navigation.tsx';
import { memoryReadout, pushReadout, tokenReadout, versionReadout } from './readouts.ts';
import { showReadout } from './showReadout.tsx';
import * as trials from './trials.ts';

/**
 * The single key inside does tells the kinds of effect apart. A function under waitFor must return
 * a promise, since the row tells how it ended; one under run may return anything.
 */
export interface DiagnosticsRow {
  /** Its name, or the text of this key. */
  title: string;
  /** The role that sees the row; without it all users do. */
  role?: 'Admin' | 'Tester';
  /** The effect of a tap: it opens a page, shows something, or tries something and tells in the row how it ended. */
  does: { opens: PlainPage } | { run: () => unknown } | { waitFor: () => Promise<unknown> };
}

/**
 * Makes a row whose title is looked up by key. A role left out is stored as undefined, which
 * rowsFor treats like an absent one.
 */
const named = (key: TextKey, does: DiagnosticsRow['does'], role?: DiagnosticsRow['role']): DiagnosticsRow => ({
  title: byKey(key),
  does,
  role,
});

/**
 * A function rather than a constant, so the titles are looked up at each call and not once at
 * import. The order here is the order that rowsFor gives, and the test of the roles relies on it.
 */
const rows = (): DiagnosticsRow[] => [
  named('firebase_token_test', { run: async () => showReadout(await pushReadout()) }),
  named('in_memory_cache_strings', { run: () => showReadout(memoryReadout()) }),
  named('token_details', { run: () => showReadout(tokenReadout()) }),
  named('user_data_version', { run: () => showReadout(versionReadout()) }),
  named('clearing_graphql_cache', { waitFor: trials.clearAnswers }),
  named('mimic_user', { opens: 'mimicUser' }, 'Admin'),
  named('testing_components', { opens: 'components' }, 'Tester'),
  named('testing_application_parts', { opens: 'applicationParts' }, 'Tester'),
  named('gzip_test', { run: trials.tryCompression }, 'Tester'),
  named('barcode_reader_testing', { opens: 'scanTrial' }),
  named('datawedge_testing', { opens: 'beamTrial' }),
  named('qr_code_print_testing', { run: trials.printQrCode }),
  named('pdf417_print_testing', { run: trials.printSlip }),
  named('show_pdf417', { run: trials.showSlip }),
  named('image_print_testing', { run: trials.printLogo }),
  named('ticket_print_testing_as_image', { run: trials.printSampleReceipt }),
  named('company_image_print_testing', { run: trials.printCompanyImage }),
  named('show_company_image', { run: trials.showCompanyImage }),
  named('generate_zki', { run: trials.makeProtectiveCode }),
  named('json_schema_form_testing', { run: trials.openForm }),
  named('change_environment', { run: trials.changeServer }),
  named('local_settings_editing', {
    // The user is read at the tap, not when the row is built, so the page gets the current data.
    // It passes through scrub first, with no finite limit as the second argument. Without a user
    // the page gets an empty record.
    run: () => open('localSettings', { root: scrub(currentUser() ?? {}, Number.POSITIVE_INFINITY) as Tree }),
  }),
  named('pdf_with_everything', { run: trials.showFonts }),
  named('download_zip_from_graphql', { run: trials.downloadZip }),
  { title: 'Testing MemoryCache', does: { opens: 'memoryTrial' } },
  { title: 'SQLite backupovi', does: { opens: 'backups' } },
  { title: 'GraphQL interface', does: { opens: 'graphqlTrial' } },
  { title: 'JavaScript testing', does: { opens: 'scriptTrial' } },
  { title: 'IMIN Device testing', does: { opens: 'iminTrial' } },
  { title: 'Complex test ticket', does: { run: trials.printSizes } },
  { title: 'Signed test ticket', does: { run: trials.printSizes } },
  { title: 'Test exception', does: { run: trials.throwError } },
  { title: 'Generate pallet code (datetime from start of year)', does: { run: trials.makePalletCodeOfYear } },
  { title: 'Generate pallet code (user + start of day)', does: { run: trials.makePalletCode } },
  { title: 'Show loading', does: { waitFor: trials.showLoading } },
  { title: 'Initiate POS payment', does: { waitFor: trials.openPaymentApp } },
  { title: 'Open payments testings page', does: { opens: 'paymentLinks' } },
  { title: 'Open SoftPOS7Pay testing page', does: { opens: 'cardTerminal' } },
];

/**
 * Rows without a role remain even when there is no user. Roles don't include one another: an
 * administrator sees the row for acting as another user but not the three for testers, unless the
 * account has that role as well.
 */
export const rowsFor = (user: User | undefined) => rows().filter(({ role }) => !role || hasRole(user, role));
