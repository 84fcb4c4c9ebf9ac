import { prepareZXingModule } from 'zxing-wasm/writer';
import wasm from 'zxing-wasm/writer/zxing_writer.wasm?url';

export { writeBarcode } from 'zxing-wasm/writer';

prepareZXingModule({ overrides: { locateFile: () => wasm } });
