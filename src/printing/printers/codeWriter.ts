import { prepareZXingModule, purgeZXingModule, writeBarcode as write } from 'zxing-wasm/writer';
import wasm from 'zxing-wasm/writer/zxing_writer.wasm?url';
import { partMissing } from '../../server/partMissing.ts';

const overrides = { locateFile: () => wasm };
prepareZXingModule({ overrides });

/** Draws a code. When its program could not be loaded, the next code tries again. */
export const writeBarcode: typeof write = async (...order) => {
  try {
    await prepareZXingModule({ fireImmediately: true });
  } catch (error) {
    purgeZXingModule();
    prepareZXingModule({ overrides });
    throw partMissing(error);
  }
  return write(...order);
};
