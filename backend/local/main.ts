import { existsSync, rmSync } from 'node:fs';
import path from 'node:path';
import { parseArgs } from 'node:util';

import { startServer } from './server';

const HERE = path.join(__dirname, '..');

async function main(): Promise<void> {
  const { values } = parseArgs({
    options: {
      port: { type: 'string', default: '54321' },
      host: { type: 'string', default: '127.0.0.1' },
      data: { type: 'string', default: path.join(HERE, '../.data') },
      schema: { type: 'string', default: path.join(HERE, 'schema') },
      app: { type: 'string' },
      schedule: { type: 'boolean', default: true },
      // For tests: the back end ends with the program that started it, and removes its data folder.
      temporary: { type: 'boolean', default: false },
    },
    allowNegative: true,
  });
  const folder = path.resolve(values.data);
  if (values.temporary) {
    // The system closes this process's input when the program that started it ends, even after a crash.
    process.stdin.resume().once('end', () => {
      rmSync(folder, { recursive: true, force: true });
      process.exit();
    });
  }
  const schema = path.resolve(values.schema);
  if (!existsSync(schema)) throw new Error(`There is no schema folder ${schema}`);
  const { backend, close } = await startServer({
    host: values.host,
    port: Number(values.port),
    folder,
    schema,
    // The demo firm's records lie beside the schema that they fit.
    seed: path.join(schema, '../seed'),
    app: values.app && path.resolve(values.app),
    schedule: values.schedule,
  });

  console.log(`Address:     ${backend.origin}`);
  console.log(`Public key:  ${backend.tokens.publicKey}`);
  console.log(`Service key: ${backend.tokens.serviceKey}`);

  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.once(signal, () => void close().finally(() => process.exit(0)));
  }
}

main().catch((error: Error) => {
  console.error(error.message);
  process.exit(1);
});
