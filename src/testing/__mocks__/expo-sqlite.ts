import { readFileSync } from 'node:fs';
import path from 'node:path';
import { TextDecoder } from 'node:util';

type Value = string | number | null;

interface Engine {
  open_v2(name: string): Promise<number>;
  statements(file: number, sql: string): AsyncIterable<number>;
  bind_collection(statement: number, values: Value[]): void;
  step(statement: number): Promise<number>;
  column_names(statement: number): string[];
  row(statement: number): Value[];
  changes(file: number): number;
}

const ROW = 100;

declare global {
  /** The databases on the phone. They remain when a test starts the app again. */
  var phoneDatabases: Record<string, Promise<readonly [Engine, file: number]>>;
}
globalThis.phoneDatabases ??= {};

/** Opens a database with the SQLite engine that the app uses in a browser. The phone has the same engine. */
export async function openDatabaseAsync(name: string) {
  const [engine, file] = await (globalThis.phoneDatabases[name] ??= makeFile());

  async function run<Row>(sql: string, values: Value[] = []): Promise<Row[]> {
    const rows: Row[] = [];
    for await (const statement of engine.statements(file, sql)) {
      if (values.length > 0) engine.bind_collection(statement, values);
      const names = engine.column_names(statement);
      while ((await engine.step(statement)) === ROW) {
        rows.push(Object.fromEntries(engine.row(statement).map((value, at) => [names[at], value])) as Row);
      }
    }
    return rows;
  }

  return {
    execAsync: async (sql: string) => void (await run(sql)),
    getAllAsync: run,
    async runAsync(sql: string, values: Value[]) {
      await run(sql, values);
      return { changes: engine.changes(file) };
    },
  };
}

async function makeFile(): Promise<readonly [Engine, file: number]> {
  const folder = path.join(path.dirname(require.resolve('expo-sqlite/package.json')), 'web/wa-sqlite');
  // The engine needs a decoder for UTF-16, and the phone's own TextDecoder knows only UTF-8.
  globalThis.TextDecoder = TextDecoder as typeof globalThis.TextDecoder;
  /* eslint-disable @typescript-eslint/no-require-imports -- the package has no entry for them */
  const createModule = require(path.join(folder, 'wa-sqlite.js'));
  const { Factory } = require(path.join(folder, 'sqlite-api.js'));
  /* eslint-enable @typescript-eslint/no-require-imports */
  const wasmBinary = readFileSync(path.join(folder, 'wa-sqlite.wasm'));
  const engine: Engine = Factory(await createModule({ wasmBinary }));
  return [engine, await engine.open_v2(':memory:')];
}
