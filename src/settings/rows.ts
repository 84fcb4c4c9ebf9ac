import { a4PrinterModel } from '../pdf/printPdf.ts';
import { paperWidth } from '../printing/columns.ts';
import { pickReceiptPrinter } from '../printing/pickReceiptPrinter.ts';
import { openConnectedAccounts } from '../session/account/connectedAccounts.tsx';
import { hasRole, type MobileSettings, type OwnSettings, type User } from '../session/user.ts';
import { openCloudBackup } from '../storage/backups/cloudBackupMenu.tsx';
import { byKey, type TextKey } from '../text/texts.ts';
import { showInfo } from '../ui/dialogs/messages.tsx';
import type { PlainPage } from '../ui/navigation.tsx';
import { changePassword } from './changePassword.ts';
import { languageName, pickLanguage } from './language.ts';
import { printA4TestPage, printTestTicket } from './printers.ts';
import { reportProblem } from './reportProblem.ts';

/** The user's own settings of one kind: `SettingOf<number>` are those that are numbers. */
type SettingOf<Value> = { [Name in keyof OwnSettings]: OwnSettings[Name] extends Value | null ? Name : never }[keyof OwnSettings];

export interface Situation {
  settings: Partial<MobileSettings>;
  lacksCodebooks: boolean;
  /** How many there are. */
  taskMessages: string | undefined;
}

/** Opens a place, or does something, and shows what is chosen there. */
interface Entry {
  opens?: PlainPage;
  run?: () => unknown;
  value?: (situation: Situation) => string | null | undefined;
  badge?: (situation: Situation) => string | undefined;
}

interface Button {
  button: () => unknown;
  destructive?: boolean;
  /** Otherwise it can't be pressed. */
  ready?: (settings: Partial<MobileSettings>) => unknown;
}

type Control =
  | { switch: SettingOf<boolean> }
  | { tick: SettingOf<boolean>; threeStates?: boolean; info?: TextKey }
  | { oneOf: readonly number[]; of: SettingOf<number>; inForce: (stored: number | null | undefined) => number }
  | { stepper: SettingOf<number>; min: number; usual: number };

export type RowOfSettings = { id: string; label: TextKey } & (Entry | Button | Control);

interface Section {
  title?: TextKey;
  when?: boolean;
  rows: RowOfSettings[];
}

export const sectionsFor = (user: User): Section[] => [
  {
    rows: [
      { id: 'task_messages_history', label: 'task_messages_history', opens: 'taskMessages', value: ({ taskMessages }) => taskMessages },
    ],
  },
  {
    title: 'GENERAL_SETTINGS',
    rows: [
      { id: 'change_password', label: 'change_password', run: changePassword },
      { id: 'account_email', label: 'email', opens: 'accountEmail' },
      { id: 'connected_accounts', label: 'connected_accounts', run: openConnectedAccounts },
      { id: 'language', label: 'language', run: pickLanguage, value: ({ settings }) => languageName(settings.language) },
      { id: 'dark_theme', label: 'dark_theme', switch: 'useDarkTheme' },
      { id: 'tablet_mode', label: 'tablet_mode', tick: 'useTabletMode', threeStates: true, info: 'tabled_mode_description' },
    ],
  },
  {
    title: 'bluetooth_printer',
    rows: [
      {
        id: 'selected_printer',
        label: 'selected_printer',
        run: pickReceiptPrinter,
        value: ({ settings }) => settings.bluetoothPrinterName?.trim() || byKey('choose_something'),
      },
      { id: 'print_width', label: 'print_width', oneOf: [58, 80, 112], of: 'bluetoothPrinterPaperWidth', inForce: paperWidth },
      { id: 'bold_print', label: 'bold_print', tick: 'bluetoothPrinterBoldMode' },
      {
        id: 'print_payment_barcode_vertical',
        label: 'print_payment_barcode_vertical',
        tick: 'thermalPrinterPrintVerticalPDF417',
        info: 'print_payment_barcode_vertical_info',
      },
      { id: 'print_speed', label: 'print_speed', stepper: 'bluetoothPrinterPrintSpeed', min: 0, usual: 1 },
      { id: 'test_print', label: 'test_print', button: printTestTicket, ready: (settings) => settings.bluetoothPrinterAddress?.trim() },
    ],
  },
  {
    title: 'a4_printer',
    rows: [
      {
        id: 'selected_a4_printer',
        label: 'selected_a4_printer',
        run: () => showInfo(byKey('android_does_not_support_picking_a4_printer')),
        value: ({ settings }) => a4PrinterModel(settings.a4PrinterURL),
      },
      { id: 'a4_test_print', label: 'test_print', button: printA4TestPage, ready: (settings) => settings.a4PrinterURL?.trim() },
    ],
  },
  {
    title: 'offline',
    rows: [
      { id: 'codebooks', label: 'codebooks', opens: 'offlineCodebooks', badge: ({ lacksCodebooks }) => (lacksCodebooks ? '1' : undefined) },
      { id: 'cloud_backup', label: 'cloud_backup', run: openCloudBackup },
    ],
  },
  {
    title: 'advanced',
    when: hasRole(user, 'Tester'),
    rows: [{ id: 'details', label: 'details', opens: 'diagnostics' }],
  },
  {
    rows: [{ id: 'report_a_problem', label: 'report_a_problem', button: reportProblem, destructive: true }],
  },
];
