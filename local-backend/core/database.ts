import { DatabaseSync, type SQLInputValue, type StatementSync } from 'node:sqlite';
import { finderOf, plain } from '#core/data/plain.ts';
import { migrate, readMigrations } from './migrations.ts';

export type Value = string | number | boolean | null | undefined | object;
export type Row = Record<string, unknown>;

/** Small words over `node:sqlite`. Values are always bound; records and lists are kept as JSON. */
export interface Database {
  all<T = Row>(sql: string, ...values: Value[]): T[];
  get<T = Row>(sql: string, ...values: Value[]): T | undefined;
  /** How many rows changed. */
  run(sql: string, ...values: Value[]): number;
  /** A member that is `undefined` is left out: its column keeps its default, or its value. */
  insert(table: string, row: Record<string, Value>): void;
  update(table: string, id: string, change: Record<string, Value>): void;
  transaction<T>(work: () => T): T;
  /** Everything in one buffer, from which `openDatabase` makes a copy within a millisecond. */
  copy(): Uint8Array;
  close(): void;
}

function bindable(value: Value): SQLInputValue {
  if (value === undefined || value === null) return null;
  if (typeof value === 'boolean') return value ? 1 : 0;
  if (typeof value !== 'object' || ArrayBuffer.isView(value)) return value as SQLInputValue;
  return JSON.stringify(value);
}

function named(name: string): string {
  if (!/^[a-z][a-z0-9_]*$/.test(name)) throw new Error(`not a column or table: ${name}`);
  return `"${name}"`;
}

const given = (row: Record<string, Value>) =>
  Object.entries(row).filter(([, value]) => value !== undefined);

export function openDatabase(source: string | Uint8Array): Database {
  const inMemory = typeof source !== 'string';
  const sqlite = new DatabaseSync(inMemory ? ':memory:' : source);
  if (inMemory && source.length > 0) sqlite.deserialize(source);
  sqlite.exec('PRAGMA foreign_keys = ON; PRAGMA busy_timeout = 5000;');
  // Otherwise the file keeps what was deleted until something else is written over it.
  sqlite.exec('PRAGMA secure_delete = ON;');
  if (!inMemory) sqlite.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL;');
  // 64 MB of pages. By default a search in a large world would read the same ones from the disk each time.
  sqlite.exec('PRAGMA cache_size = -65536;');
  sqlite.function('plain', { deterministic: true }, (text) => plain(String(text ?? '')));
  // Thousands of rows are asked for the same words.
  let last = { search: '', finds: finderOf('') };
  sqlite.function('finds', { deterministic: true }, (search, text) => {
    const words = String(search);
    if (words !== last.search) last = { search: words, finds: finderOf(words) };
    return Number(last.finds(String(text ?? '')));
  });
  migrate(sqlite, readMigrations());

  const statements = new Map<string, StatementSync>();
  const prepared = (sql: string) => {
    let statement = statements.get(sql);
    if (!statement) {
      statement = sqlite.prepare(sql);
      statements.set(sql, statement);
    }
    return statement;
  };
  const run = (sql: string, ...values: Value[]) =>
    Number(prepared(sql).run(...values.map(bindable)).changes);

  return {
    all: <T>(sql: string, ...values: Value[]) => prepared(sql).all(...values.map(bindable)) as T[],
    get: <T>(sql: string, ...values: Value[]) =>
      prepared(sql).get(...values.map(bindable)) as T | undefined,
    run,
    insert(table, row) {
      const members = given(row);
      const names = members.map(([name]) => named(name)).join(', ');
      const places = members.map(() => '?').join(', ');
      const values = members.map(([, value]) => value);
      run(`INSERT INTO ${named(table)} (${names}) VALUES (${places})`, ...values);
    },
    update(table, id, change) {
      const members = given(change);
      if (members.length === 0) return;
      const pairs = members.map(([name]) => `${named(name)} = ?`).join(', ');
      const values = members.map(([, value]) => value);
      run(`UPDATE ${named(table)} SET ${pairs} WHERE id = ?`, ...values, id);
    },
    transaction(work) {
      const isInner = sqlite.isTransaction;
      sqlite.exec(isInner ? 'SAVEPOINT work' : 'BEGIN IMMEDIATE');
      try {
        const result = work();
        sqlite.exec(isInner ? 'RELEASE work' : 'COMMIT');
        return result;
      } catch (error) {
        const undo = isInner ? 'ROLLBACK TO work; RELEASE work' : 'ROLLBACK';
        if (sqlite.isTransaction) sqlite.exec(undo);
        throw error;
      }
    },
    copy: () => sqlite.serialize(),
    close: () => sqlite.close(),
  };
}
