import { oneOf, optional, text } from '#core/data/exact.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import { ownerOfAlias } from '../aliases.ts';
import { viewingMembers } from '../contexts.ts';

/** The members of a payload that name the company that is looked at, by id or by alias. */
export const companyMembers = {
  context_type: oneOf('company'),
  context_id: optional(text(1, 120)),
  alias: optional(text(1, 80)),
};

export const visitingMembers = { ...viewingMembers, public_preview: optional(oneOf(true)) };

export function namedCompany(db: Database, named: { context_id?: string; alias?: string }): string {
  const id = named.context_id ?? ownerOfAlias(db, named.alias ?? '')?.context_id;
  return id ?? refuse(404, 'profile_not_found');
}
