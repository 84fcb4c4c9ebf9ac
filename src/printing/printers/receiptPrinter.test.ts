import { expect, test } from 'vitest';
import type { MobileSettings } from '../../session/user.ts';
import { receiptPrinter } from './receiptPrinter.ts';

test.each<[string, Partial<MobileSettings>, object]>([
  ['an unknown type', { bluetoothPrinterType: 'BluetoothMode.Fax' }, { mode: 'Screen', paper: '58 mm', bold: false }],
  ['a terminal', { bluetoothPrinterType: 'BluetoothMode.Sunmi', bluetoothPrinterPaperWidth: 58 }, { mode: 'Sunmi', paper: 'small 58 mm' }],
  ['a large terminal', { bluetoothPrinterType: 'BluetoothMode.Sunmi', bluetoothPrinterPaperWidth: 80 }, { paper: '80 mm' }],
  ['wide paper', { bluetoothPrinterPaperWidth: 120 }, { paper: '112 mm' }],
  ['paper of another width', { bluetoothPrinterPaperWidth: 76 }, { paper: '58 mm' }],
  ['no speed', {}, { pace: { pause: 500, chunkSize: 512 } }],
  ['an impossible speed', { bluetoothPrinterPrintSpeed: -2 }, { pace: { pause: 500, chunkSize: 512 } }],
  ['a slow printer', { bluetoothPrinterPrintSpeed: 0 }, { pace: { pause: 1000, chunkSize: 1024 } }],
  ['a fast printer', { bluetoothPrinterPrintSpeed: 7 }, { pace: { pause: 1, chunkSize: 1024 } }],
])('the settings describe %s', (_, settings, printer) => {
  expect(receiptPrinter({ bluetoothPrinterAddress: 'x', ...settings })).toMatchObject(printer);
});

test('without an address there is no printer', () => {
  expect(receiptPrinter({ bluetoothPrinterAddress: '  ', bluetoothPrinterType: 'BluetoothMode.Screen' })).toBeUndefined();
  expect(receiptPrinter(null)).toBeUndefined();
});
