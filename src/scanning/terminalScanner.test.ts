import { expect, test, vi } from 'vitest';
import type { DeviceModel } from '../device/device.ts';
import { type TerminalMaker, terminalScanner } from '../device/scanners/terminalScanner.ts';
import { codeIn, prepareTerminalScanner } from './terminalScanner.ts';

test.each<[TerminalMaker, string, object | undefined]>([
  ['zebra', '{"scanData":"10AB1","symbology":"LABEL-TYPE-GS1-DATABAR-EXP"}', { text: '10AB1', symbology: 'GS1_DATABAR_EXP' }],
  ['zebra', '{"scanData":"10AB1"}', { text: '10AB1', symbology: 'UNDEFINED' }],
  ['unitech', '{"data":"3856012345670","symbology":"EAN-13"}', { text: '3856012345670', symbology: 'EAN13' }],
  ['bld', '{"scanData":"10AB1","symbology":"GS1_128"}', { text: '10AB1', symbology: 'EAN128' }],
  ['bld', '{"data":"10AB1"}', undefined],
  ['zebra', '10AB1', undefined],
  ['sunmi', '3856012345670', { text: '3856012345670', symbology: 'UNDEFINED' }],
])('a terminal of %s says %s', (maker, message, code) => {
  expect(codeIn(message, maker)).toEqual(code);
});

test.each<[DeviceModel, string[]]>([
  ['Other', ['createDataWedgeProfile VamoPhone']],
  ['Imin', ['createDataWedgeProfile VamoPhone', 'connect ']],
  ['Sunmi', ['createDataWedgeProfile VamoPhone', 'disableKeyboardOutput ']],
])('the scanner services of a terminal (%s) are told to work with the app', (model, expected) => {
  const command = vi.spyOn(terminalScanner, 'command').mockImplementation(() => {});
  prepareTerminalScanner(model);
  expect(command.mock.calls.map(([{ method, argument = '' }]) => `${method} ${argument}`)).toEqual(expected);
  command.mockRestore();
});
