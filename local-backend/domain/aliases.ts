import { isAlias } from '#core/identity/alias.ts';
import type { ContextType } from '#core/identity/scope.ts';
import type { Database } from '../core/database.ts';
import { refuse } from '../core/refusal.ts';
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

/** Gives the alias to a worker or company in place of its earlier one. */
export function takeAlias({ db, now }: Tools, type: ContextType, id: string, alias: string): void {
  if (!isAlias(alias)) refuse(400, 'alias_invalid');
  const owner = ownerOfAlias(db, alias);
  if (owner?.context_id === id) return;
  if (owner) refuse(409, 'alias_taken');
  db.run('DELETE FROM alias WHERE context_type = ? AND context_id = ?', type, id);
  db.insert('alias', { alias, context_type: type, context_id: id, changed_at: now });
}
