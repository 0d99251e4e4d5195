import { prepareZXingModule } from 'barcode-detector/ponyfill';
import decoder from 'zxing-wasm/reader/zxing_reader.wasm';

// The decoder comes with the app. By default it would be loaded from a public address, which a crowded network at an event
// may not reach.
prepareZXingModule({
  overrides: {
    locateFile: (path: string, folder: string) => (path.endsWith('.wasm') ? decoder : folder + path),
  },
});
