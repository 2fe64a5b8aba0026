import { isAlias } from '#core/identity/alias.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { day } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { refuse } from '../core/refusal.ts';
import { digestOf } from '../core/signing.ts';
import type { Tools } from '../core/tools.ts';

interface AliasOwner {
  alias: string;
  context_type: ContextType;
  context_id: string;
  changed_at: string;
}

export function ownerOfAlias(db: Database, alias: string): AliasOwner | null {
  return db.get<AliasOwner>('SELECT * FROM alias WHERE alias = ?', alias) ?? null;
}

const reservedFor = 180 * day;

/**
 * The only worker or company that can take an alias: whoever has it, or gave it up not long ago. Null
 * when it is free for whoever seeks it, an account or one of its contexts.
 */
export function holderOfAlias(
  { db, now }: Pick<Tools, 'db' | 'now'>,
  alias: string,
  seekerId: string,
) {
  const sql = `SELECT context_id FROM alias_given_up WHERE alias = ?1 AND until > ?3
    UNION ALL SELECT 'erased' FROM alias_erased WHERE digest = ?2 AND until > ?3
      AND ifnull(account_id, '') NOT IN (SELECT account_id FROM account_side WHERE side_id = ?4)`;
  const last = db.get<{ context_id: string }>(sql, alias, digestOf(alias), now, seekerId);
  return (ownerOfAlias(db, alias) ?? last)?.context_id ?? null;
}

/** For whoever is erased: nobody takes their place for a while, but they themselves after a reset. */
export function leaveAliases({ db, clock }: Tools, accountId: string, isReset: boolean): void {
  const aliases = db.all<{ alias: string }>(
    `SELECT alias FROM (SELECT alias, context_id FROM alias UNION ALL
       SELECT alias, context_id FROM alias_given_up)
     WHERE context_id = (SELECT id FROM worker WHERE account_id = ?)`,
    accountId,
  );
  const [until, keeper] = [clock.after(reservedFor), isReset ? accountId : null];
  for (const { alias } of aliases) {
    db.run('INSERT OR REPLACE INTO alias_erased VALUES (?, ?, ?)', digestOf(alias), until, keeper);
  }
  if (!isReset) db.run('UPDATE alias_erased SET account_id = NULL WHERE account_id = ?', accountId);
}

/** Gives the alias to a worker or company in place of its earlier one. */
export function takeAlias(tools: Tools, type: ContextType, id: string, alias: string): void {
  const { db, clock, now } = tools;
  if (!isAlias(alias)) refuse(400, 'alias_invalid');
  if (ownerOfAlias(db, alias)?.context_id === id) return;
  // It is the input that is wrong, and the form must stay: a 409 would stand for stale data.
  if ((holderOfAlias(tools, alias, id) ?? id) !== id) refuse(400, 'alias_taken');
  const given = 'DELETE FROM alias WHERE context_type = ? AND context_id = ? RETURNING alias';
  const earlier = db.get<{ alias: string }>(given, type, id);
  db.run(
    'DELETE FROM alias_given_up WHERE alias IN (?, ?) OR until <= ?',
    alias,
    earlier?.alias,
    now,
  );
  db.run('DELETE FROM alias_erased WHERE until <= ?', now);
  if (earlier) {
    const until = clock.after(reservedFor);
    db.insert('alias_given_up', { alias: earlier.alias, context_id: id, until });
  }
  db.insert('alias', { alias, context_type: type, context_id: id, changed_at: now });
}
