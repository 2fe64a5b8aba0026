/*
 * Tells a signed-in account whether it could use an alias, separating a malformed one from a taken
 * one. A caller who edits a profile can exclude it, so that its present alias does not count as
 * taken.
 */
import { isAlias } from '#core/identity/alias.ts';
import { aliasTakenMessage, takenAlias } from '#core/identity/aliasRules.ts';
import { either, exact, flag, optional, text } from '#core/data/exact.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { holderOfAlias } from '../../domain/aliases.ts';
import { isOwnContext } from '../../domain/contexts.ts';

const asked = exact({
  alias: text(1),
  exclude: exact({ workerProfileId: optional(text()), companyId: optional(text()) }),
});

export default defineProcedure({
  name: 'check_alias_availability',
  actor: 'account',
  accepts: asked,
  check: either(exact({ alias: text(), available: flag, valid: flag }), takenAlias),
  handler(call) {
    const { db, account, payload } = call;
    const { alias, exclude } = payload;
    if (!isAlias(alias)) return { alias, available: false, valid: false };
    const holder = holderOfAlias(call, alias, account.id);
    // Both conditions are needed: the holder must be one of the excluded ids and belong to this
    // account. Otherwise anybody could have a foreign alias reported as free by excluding its
    // holder.
    const isKept = (id: string) =>
      [exclude.workerProfileId, exclude.companyId].includes(id) && isOwnContext(db, account, id);
    if (!holder || isKept(holder)) return { alias, available: true, valid: true };
    const error = aliasTakenMessage;
    // The alias is well formed, so valid stays true and only availability is denied.
    return { alias, available: false, valid: true, errorType: 'taken', error } as const;
  },
});
