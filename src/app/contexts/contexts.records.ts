import {
  also,
  checkReply,
  contextRole,
  having,
  ifGiven,
  list,
  nullable,
  record,
} from '#core/data/exact.ts';
import { isHex64, isRecord, type PlainRecord } from '#core/data/guards.ts';
import {
  companyActiveContext,
  dedupeById,
  unwrapDataOrEmpty,
  workerActiveContext,
} from '#core/identity/identity.ts';
import { type ActiveContext, emptyActiveContext } from '#core/identity/scope.ts';
import type { CompanyRecord, WorkerProfileRecord } from '#core/identity/userContext.ts';

export interface LoadedContexts {
  workerProfile: WorkerProfileRecord | null;
  companies: readonly CompanyRecord[];
  activeContext: ActiveContext;
}

/** Without it, an answer that says nothing would look like a person without any profile. */
const statesProfiles = also(
  having({
    worker_profile: ifGiven(nullable(record)),
    companies: ifGiven(nullable(list(record))),
  }),
  (answer) => 'worker_profile' in answer || 'companies' in answer,
);

export function noContexts(accountId: string | null): LoadedContexts {
  return { workerProfile: null, companies: [], activeContext: emptyActiveContext(accountId) };
}

/** The backend's answer as the application holds it; throws when it is a failure or none at all. */
export function readContexts(reply: unknown, accountId: string): LoadedContexts {
  const answer = unwrapDataOrEmpty(reply);
  if (answer.error) {
    throw new Error(typeof answer.error === 'string' ? answer.error : 'CONTEXT_BOOTSTRAP_REFUSED');
  }
  const profiles = checkReply(statesProfiles, answer, 'INVALID_CONTEXTS_RESPONSE');
  const workerProfile = (profiles.worker_profile ?? null) as WorkerProfileRecord | null;
  const companies = dedupeById(recordsOf(profiles.companies) as CompanyRecord[]);
  const { context_type: type, context_id: id } = isRecord(answer.active_context)
    ? answer.active_context
    : { context_type: answer.active_context_type, context_id: answer.active_context_id };
  const { role, authority_version } = rightsOver(recordsOf(answer.contexts), type, id);

  const company = companies.find((one) => one.id === id);
  let activeContext = emptyActiveContext(accountId);
  if (type === 'worker' && id && workerProfile?.id === id) {
    activeContext = { ...workerActiveContext(accountId, workerProfile, role), authority_version };
  } else if (type === 'company' && company) {
    activeContext = {
      ...companyActiveContext(accountId, company, company.id, role),
      authority_version,
    };
  }
  return { workerProfile, companies, activeContext };
}

function recordsOf(value: unknown): PlainRecord[] {
  return Array.isArray(value) ? value.filter(isRecord) : [];
}

/** No role unless the answer states exactly one; the context can be used all the same. */
function rightsOver(rows: PlainRecord[], type: unknown, id: unknown) {
  const matching = rows.filter((row) => row.context_type === type && row.context_id === id);
  const { role, authority_version } = matching.length === 1 ? matching[0]! : {};
  if (!contextRole(role)) return { role: null, authority_version: null };
  return {
    role,
    authority_version: isHex64(authority_version) ? authority_version : null,
  };
}
