import {
  also,
  checkReply,
  contextRole,
  having,
  ifGiven,
  list,
  maybe,
  nullable,
  optional,
  record,
  text,
  wholeList,
  writtenText,
} from '#core/data/exact.ts';
import { isHex64, isRecord, type PlainRecord } from '#core/data/guards.ts';
import {
  companyActiveContext,
  dedupeById,
  unwrapDataOrEmpty,
  workerActiveContext,
} from '#core/identity/identity.ts';
import { type ActiveContext, emptyActiveContext } from '#core/identity/scope.ts';
import type { ShownProfile } from '#core/identity/shownProfile.ts';
import type { CompanyRecord, WorkerProfileRecord } from '#core/identity/userContext.ts';

export interface LoadedContexts {
  workerProfile: WorkerProfileRecord | null;
  companies: readonly CompanyRecord[];
  activeContext: ActiveContext;
}

const shown = {
  id: optional(writtenText),
  name: maybe(text()),
  alias: maybe(text()),
  visibility: optional(record),
};
const worker = having({
  ...shown,
  full_name: maybe(text()),
  profile_image_asset_id: maybe(text()),
  profile_image_url: maybe(text()),
  profile_image: maybe(text()),
  avatar_url: maybe(text()),
});
const company = having({ ...shown, logo_asset_id: maybe(text()) });

/** Without it, an answer that says nothing would look like a person without any profile. */
const statesProfiles = also(
  having({
    worker_profile: ifGiven(nullable(worker)),
    companies: ifGiven(nullable(list(company))),
    contexts: optional(wholeList(record)),
  }),
  (answer) => 'worker_profile' in answer || 'companies' in answer || answer.contexts?.length === 0,
);

export function noContexts(accountId: string | null): LoadedContexts {
  return { workerProfile: null, companies: [], activeContext: emptyActiveContext(accountId) };
}

/**
 * The backend's answer as the application holds it; throws when it is a failure or none at all. It names the
 * profile that was chosen last, be it in another tab: `shown` stays for as long as the account may act for it.
 */
export function readContexts(
  reply: unknown,
  accountId: string,
  shown: Pick<ShownProfile, 'type' | 'id'> | null = null,
): LoadedContexts {
  const answer = unwrapDataOrEmpty(reply);
  if (answer.error) {
    throw new Error(typeof answer.error === 'string' ? answer.error : 'CONTEXT_BOOTSTRAP_REFUSED');
  }
  const profiles = checkReply(statesProfiles, answer, 'INVALID_CONTEXTS_RESPONSE');
  const workerProfile = (profiles.worker_profile ?? null) as WorkerProfileRecord | null;
  const companies = dedupeById(recordsOf(profiles.companies) as CompanyRecord[]);
  const rows = recordsOf(answer.contexts);

  function contextOf(type: unknown, id: unknown): ActiveContext | null {
    const { role, authority_version } = rightsOver(rows, type, id);
    const company = companies.find((one) => one.id === id);
    if (type === 'worker' && id && workerProfile?.id === id) {
      return { ...workerActiveContext(accountId, workerProfile, role), authority_version };
    }
    if (type !== 'company' || !company) return null;
    return { ...companyActiveContext(accountId, company, company.id, role), authority_version };
  }

  const { context_type, context_id } = isRecord(answer.active_context)
    ? answer.active_context
    : { context_type: answer.active_context_type, context_id: answer.active_context_id };
  const activeContext =
    (shown && (contextOf(shown.type, shown.id) ?? contextOf('worker', workerProfile?.id))) ??
    contextOf(context_type, idOf(context_id)) ??
    emptyActiveContext(accountId);
  return { workerProfile, companies, activeContext };
}

function recordsOf(value: unknown): PlainRecord[] {
  return Array.isArray(value) ? value.filter(isRecord) : [];
}

/** One place may write an id as a number that another writes as text. */
const idOf = (id: unknown) => (typeof id === 'number' ? String(id) : id);

/** No role unless the answer states exactly one; the context can be used all the same. */
function rightsOver(rows: PlainRecord[], type: unknown, id: unknown) {
  const matching = rows.filter((row) => row.context_type === type && idOf(row.context_id) === id);
  const { role, authority_version } = matching.length === 1 ? matching[0]! : {};
  if (!contextRole(role)) return { role: null, authority_version: null };
  return {
    role,
    authority_version: isHex64(authority_version) ? authority_version : null,
  };
}
