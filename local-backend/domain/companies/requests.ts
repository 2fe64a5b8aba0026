/*
 * Takes a worker's request to a company, stores it once and notifies the company. A request id
 * that was seen before is settled first, by returning the stored request or refusing changed
 * content. Only a new one is checked against what the company's page offers this worker now, then
 * inserted, announced and read back. The sender gets a narrow set of columns, the same on the
 * first sending and on a repeat.
 */
import { isDeepStrictEqual } from 'node:util';
import {
  also,
  type Checked,
  characters,
  exact,
  oneOf,
  optional,
  text,
  uuidString,
} from '#core/data/exact.ts';
import {
  inboundRequestSourceCodes,
  inboundRequestTypeCodes,
} from '#features/company-management/adapter/inboundRequests.records.ts';
import { maxRequestLength } from '#features/company-profile/requests/request.records.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import { newId, type Tools } from '../../core/tools.ts';
import type { Party } from '../contexts.ts';
import { identityCard } from '../identities.ts';
import { notify } from '../notifications.ts';
import { publicNeeds, publicProjects } from './collections.ts';
import { type CompanySight, requireCompanySight } from './sight.ts';

export const senderMembers = {
  companyId: text(1, 120),
  workerProfileId: text(1, 120),
  client_request_id: uuidString,
};

/**
 * Each id must be there exactly when its type calls for it. A `need_interest` without
 * `companyNeedId` fails as false against true, and so does a `collaboration` that carries one.
 * Later steps rely on this to pick the subject by whichever id is present.
 */
export const newRequest = also(
  exact({
    ...senderMembers,
    action: oneOf('create'),
    type: oneOf(...inboundRequestTypeCodes),
    source: oneOf(...inboundRequestSourceCodes),
    message: optional(characters(0, maxRequestLength)),
    companyNeedId: optional(text(1, 120)),
    companyProjectId: optional(text(1, 120)),
  }),
  ({ type, companyNeedId, companyProjectId }) =>
    (type === 'need_interest') === (companyNeedId !== undefined) &&
    (type === 'project_interest') === (companyProjectId !== undefined),
);
type NewRequest = Checked<typeof newRequest>;

/** What its sender may know of a request: how the company handles it is not theirs. */
interface SentRequest {
  id: string;
  company_id: string;
  /**
   * The `worker_id` column under the name that clients use.
   */
  worker_profile_id: string;
  type: string;
  message: string;
  company_need_id: string | null;
  company_project_id: string | null;
}

/**
 * Ids are stored in lower case and lowered here too, so the same UUID in capitals finds the same
 * request. The search is within one worker, so two workers may use the same id without meeting.
 */
export const findSentRequest = (db: Database, workerId: string, clientRequestId: string) =>
  db.get<SentRequest>(
    `SELECT id, company_id, worker_id AS worker_profile_id, type, message, company_need_id,
       company_project_id
     FROM company_request WHERE worker_id = ? AND client_request_id = lower(?)`,
    workerId,
    clientRequestId,
  );

/** The search or project that the request is about, if the worker can see it now. */
function subjectOf(db: Database, sight: CompanySight, sent: NewRequest) {
  // Searched in the lists made for this viewer, so an item hidden from the worker is as good as
  // missing.
  if (sent.companyNeedId) return publicNeeds(db, sight).find(({ id }) => id === sent.companyNeedId);
  return publicProjects(db, sight).find(({ id }) => id === sent.companyProjectId);
}

/** Whether the page offers this to the worker now. */
function isOffered({ company, isOperating }: CompanySight, { type }: NewRequest): boolean {
  if (!isOperating) return false;
  if (type === 'spontaneous_application') return company.accepts_spontaneous_applications;
  // The two interest types pass here on the company's state alone; `sendRequest` also requires
  // their subject to be found.
  return type !== 'collaboration' || company.accepts_collaboration_proposals;
}

/**
 * A type with an entry here is about a need or project and must have a subject. The words follow
 * the worker's name in the notice.
 */
const interests: Partial<Record<NewRequest['type'], string>> = {
  need_interest: 'si interessa alla ricerca',
  project_interest: 'si interessa al progetto',
};

/** Once for each id, however often it is sent. The message stays as it came: clients compare it. */
export function sendRequest(tools: Tools, worker: Party, sent: NewRequest): SentRequest {
  const { db, now } = tools;
  // The keys are column names, because this object is both compared with the stored row and
  // inserted. Absent values become '' or null as they are stored, or else a faithful repeat would
  // look changed.
  const content = {
    company_id: sent.companyId,
    type: sent.type,
    message: sent.message ?? '',
    company_need_id: sent.companyNeedId ?? null,
    company_project_id: sent.companyProjectId ?? null,
  };
  // It comes before the checks on the company, so a repeat still gets its answer after the company
  // has paused or the project has gone.
  const earlier = findSentRequest(db, worker.id, sent.client_request_id);
  if (earlier) {
    // Laying the new content over the stored row changes it only where they differ. The same id
    // with the message «Ciao» and then «Salve» gives a 409. `source` is not part of `content`, so
    // a difference there is ignored.
    const isSame = isDeepStrictEqual({ ...earlier }, { ...earlier, ...content });
    return isSame ? earlier : refuse(409, 'request_id_reused');
  }
  const sight = requireCompanySight(db, worker, sent.companyId);
  const interest = interests[sent.type];
  const subject = interest ? subjectOf(db, sight, sent) : undefined;
  // Refused alike when the company is not operating, does not accept this type, or no longer shows
  // the subject to this worker.
  if (!isOffered(sight, sent) || (interest && !subject)) refuse(409, 'request_not_offered');

  const id = newId();
  // `subject_title` copies the title as it is at sending.
  db.insert('company_request', {
    id,
    ...content,
    worker_id: worker.id,
    client_request_id: sent.client_request_id.toLowerCase(),
    source: sent.source,
    subject_title: subject?.title,
    created_at: now,
    updated_at: now,
  });
  const did = subject ? `${interest} «${subject.title}»` : 'ha scritto all’azienda';
  notify(tools, {
    to: { type: 'company', id: sent.companyId },
    by: worker,
    type: 'company_inbound_request',
    title: 'Nuova richiesta dal profilo',
    message: `${identityCard(db, 'worker', worker.id)!.name} ${did}. Lo leggi nel profilo azienda, sotto «Richieste».`,
    entity: { type: 'company_inbound_request', id },
  });
  // Read back through the same query as a repeat, so both answers have the same shape. The row was
  // just inserted under this worker and id, so it is there.
  return findSentRequest(db, worker.id, sent.client_request_id)!;
}
