/*
 * Gives an account its first space, a worker or a company, and answers with the new context. An
 * account that has a context already, or an alias held by another, gets a reason instead, before
 * anything is created.
 */
import {
  also,
  type Checked,
  either,
  exact,
  nullable,
  oneOf,
  optional,
  text,
  uuid,
} from '#core/data/exact.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { holderOfAlias } from '../../domain/aliases.ts';
import { contextsOf } from '../../domain/contexts.ts';
import { createCompany, createWorker } from '../../domain/spaces.ts';
import { visibleText } from '../../domain/texts.ts';

/**
 * The pattern on `name` wants a non-blank character at both ends: "Al" passes, " Al" does not.
 */
const firstSpace = exact({
  type: oneOf('worker', 'company'),
  name: also(visibleText(2, 120), (name) => /^\S.*\S$/.test(name)),
  city: visibleText(0, 160),
  alias: text(3, 20),
  imageUrl: nullable(text()),
  initialIntent: text(1, 40),
  professional_mode: optional(oneOf('worker', 'freelance', 'professional')),
});

const created = exact({
  ok: oneOf(true),
  context_type: oneOf('worker', 'company'),
  context_id: uuid,
});
const refused = exact({ ok: oneOf(false), reason: oneOf('alias_taken', 'existing_identity') });

/** An answer and no failure, which would lose the reason on its way to the person. */
const no = (reason: Checked<typeof refused>['reason']) => ({ ok: false as const, reason });

export default defineProcedure({
  name: 'create_initial_onboarding_profile',
  actor: 'account',
  accepts: firstSpace,
  check: either(created, refused),
  handler(call) {
    const { db, account, payload } = call;
    const { type, name, city, alias, professional_mode } = payload;
    // Checked before the alias, so a repeated request hears `existing_identity` even if its alias
    // is taken as well.
    if (contextsOf(db, account.id).length > 0) return no('existing_identity');
    if (holderOfAlias(call, alias, account.id)) return no('alias_taken');
    // `professional_mode` goes to workers; a company sent with one is created without it.
    const context_id =
      type === 'worker'
        ? createWorker(call, account.id, { name, city, alias, professional_mode })
        : createCompany(call, account.id, { name, city, alias });
    return { ok: true as const, context_type: type, context_id };
  },
});
