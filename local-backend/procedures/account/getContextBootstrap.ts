/*
 * Tells a client who it can act as: the account's worker profile, its companies, its contexts with
 * their roles, and the active one. A requested context is saved on the session first, and the
 * active one is then read back from there, so a new choice and a remembered one take the same
 * path.
 */
import {
  contextRole,
  contextType,
  exact,
  hash,
  having,
  list,
  nullable,
  optional,
  text,
  uuid,
} from '#core/data/exact.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { actingContext, contextsOf } from '../../domain/contexts.ts';
import { ownCompanies, ownWorker } from '../../domain/ownRecords.ts';

const wanted = exact({
  context_type: optional(nullable(text())),
  context_id: optional(nullable(text())),
});

const bootstrap = exact({
  worker_profile: nullable(having({ id: uuid, full_name: text(1) })),
  companies: list(having({ id: uuid, name: text(1) })),
  active_context: nullable(exact({ context_type: contextType, context_id: uuid })),
  contexts: list(
    exact({
      context_type: contextType,
      context_id: uuid,
      role: contextRole,
      authority_version: hash,
    }),
  ),
});

/** Asking for a context also makes it the one that this device starts with next time. */
export default defineProcedure({
  name: 'get_context_bootstrap',
  actor: 'account',
  duringErasure: true,
  accepts: wanted,
  check: bootstrap,
  handler({ db, account, payload }) {
    const contexts = contextsOf(db, account.id);
    const { context_type, context_id } = payload;
    // Without an id the saved choice stands, and a `context_type` sent alone has no effect.
    if (context_id) {
      const { id } = actingContext(db, account.id, context_type, context_id);
      db.update('auth_session', account.sessionId, { context_id: id });
    }
    const held = db.get<{ context_id: string | null }>(
      'SELECT context_id FROM auth_session WHERE id = ?',
      account.sessionId,
    );
    // A saved context that the account no longer has gives way to the first in the list: with A
    // and B left and C saved, A is active. An account without contexts gets null.
    const active = contexts.find(({ id }) => id === held?.context_id) ?? contexts[0];
    return {
      worker_profile: ownWorker(db, account.id),
      companies: ownCompanies(db, account.id),
      active_context: active ? { context_type: active.type, context_id: active.id } : null,
      contexts: contexts.map(({ type, id, role, authorityVersion }) => ({
        context_type: type,
        context_id: id,
        role,
        authority_version: authorityVersion,
      })),
    };
  },
});
