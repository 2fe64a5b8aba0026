import { parseJson } from '#core/data/guards.ts';
import type { Actors } from '../../core/actors.ts';
import type { Row } from '../../core/database.ts';
import type { Tools } from '../../core/tools.ts';
import { accountRecord } from '../accounts.ts';
import { readTables, rowsAbout } from './schema.ts';

/**
 * Basic data, tax data, the CV and the Radar's consent: what is the subject's alone. Other tables
 * hold what others wrote or chose, such as chats, blocks and notes, and need a person to go through them.
 */
const exported =
  /^(?:worker|company|alias|(?:worker|company)_(?:tax_)?profile|radar_consent\w*|(?:\w+_)?cv(?:_\w+)?)$/;
const ownerColumns = ['id', 'context_id', 'worker_id', 'company_id'];
const secretColumn = /authority|token|secret|password|hash/;

const readable = (value: unknown) =>
  typeof value === 'string' && /^[[{]/.test(value) ? (parseJson(value) ?? value) : value;

const withoutSecrets = (row: Row) =>
  Object.fromEntries(
    Object.entries(row)
      .filter(([name, value]) => !secretColumn.test(name) && !ArrayBuffer.isView(value))
      .map(([name, value]) => [name, readable(value)]),
  );

/** A first copy of a context's data, which names every kind that it leaves out. */
export function partialPacket({ db, account, context, now }: Tools & Actors['context']) {
  const tables = readTables(db);
  const data = tables
    .filter(({ name }) => exported.test(name))
    .map(({ name, idColumns }) => {
      const owned = rowsAbout({
        name,
        idColumns: idColumns.filter((one) => ownerColumns.includes(one)),
      });
      return [name, db.all(`SELECT * FROM ${owned}`, [context.id]).map(withoutSecrets)] as const;
    })
    .filter(([, rows]) => rows.length > 0);
  return {
    partial: true,
    generated_at: now,
    context: { type: context.type, id: context.id },
    account: accountRecord(db, account.id),
    data: Object.fromEntries(data),
    not_included: tables
      .filter(({ name, namesPeople }) => namesPeople && !exported.test(name))
      .map(({ name }) => name),
  };
}
