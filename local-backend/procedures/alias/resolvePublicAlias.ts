/*
 * Finds the worker or company behind an alias, for visitors as well as accounts. Hidden workers
 * are refused to visitors with the same error as an unknown alias, so the reply doesn't reveal
 * that they exist.
 */
import { exact, oneOf, text, uuid } from '#core/data/exact.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { ownerOfAlias } from '../../domain/aliases.ts';

const asked = exact({ alias: text(1) });
const named = exact({
  ok: oneOf(true),
  alias: text(3, 20),
  context_type: oneOf('worker', 'company'),
  context_id: uuid,
});

export default defineProcedure({
  name: 'resolve_public_alias',
  actor: 'anyone',
  accepts: asked,
  check: named,
  handler({ db, account, payload }) {
    const owner = ownerOfAlias(db, payload.alias) ?? refuse(404, 'alias_not_found');
    // A worker is open to visitors only if both flags are set. A company has no row in this table,
    // so it is never hidden here.
    const isHidden = db.get(
      'SELECT 1 FROM worker WHERE id = ? AND NOT (is_public AND web_public)',
      owner.context_id,
    );
    if (isHidden && !account) refuse(404, 'alias_not_found');
    const { alias, context_type, context_id } = owner;
    return { ok: true, alias, context_type, context_id };
  },
});
