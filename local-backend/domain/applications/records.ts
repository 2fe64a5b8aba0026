/*
 * Turns a stored application into what one of its two sides may read. The job comes from the terms
 * that hold for this application and the state from its current status; the reader then decides
 * direction, permissions and how much of each party is shown. Both parties pass through the same
 * narrowing, which builds a professional summary only for a party that is present and not apart
 * from the reader. The detail view is the list item plus the message.
 */
import type {
  ApplicationIdentity,
  JobApplication,
} from '#features/jobs/applications/jobApplication.records.ts';
import type { Account } from '../../core/tools.ts';
import { detailsForOthers } from '../agenda/availability.ts';
import { answersForBoth, type Context, mayAct, named, type Party } from '../contexts.ts';
import { type IdentityCard, identityCard, isPresent } from '../identities.ts';
import { type Moment, publicJobRecord } from '../jobs/announcements.ts';
import { isApart } from '../network.ts';
import { yearsWorked } from '../workers/experience.ts';
import { availabilityOf } from '../workers/projection.ts';
import { sightOf } from '../workers/sight.ts';
import { changedJobOf, jobOf } from './terms.ts';
import {
  applicantOf,
  applicationRevision,
  type ApplicationRow,
  applicationState,
  areInContact,
  jobAuthorOf,
  senderOf,
} from './applications.ts';

/** Applying opens no section of a profile: the reader gets what the worker's page shows them. */
function summaryOf({ db, now }: Moment, reader: Party, card: IdentityCard) {
  const basics = { role: card.headline, location: card.city };
  if (card.type === 'company') return basics;
  const sight = sightOf(db, reader, card.id);
  const details = detailsForOthers(db, card.id);
  // Companies have returned by now, so this null means a worker whose profile the reader has no
  // sight of or whose details are absent.
  if (!sight || !details) return null;
  const open = availabilityOf(details, sight.sections);
  // Career openness wins over Flash: with both open only the career label appears, with neither
  // the label is null.
  const forCareer = open.available_contract || open.available_for_opportunities;
  const forFlash = open.available_for_flash ? 'Disponibile per lavori Flash' : null;
  // A hidden section counts as an empty list. The cut to six comes before nameless skills are
  // dropped, so one nameless entry among the first six leaves five.
  const skills = sight.sections.technical_skills ? details.technical_skills : [];
  const jobs = sight.sections.work_experiences ? details.work_experiences : [];
  return {
    ...basics,
    experience_years: yearsWorked(jobs, now),
    availability_label: forCareer ? 'Disponibile a nuove opportunità' : forFlash,
    skills: skills.slice(0, 6).flatMap(({ name }) => name || []),
    value_proposition: details.bio,
  };
}

function identityOf(moment: Moment, reader: Party, party: Party): ApplicationIdentity {
  const { db } = moment;
  const card = identityCard(db, party.type, party.id);
  if (!card || !isPresent(db, party.id)) return named(party);
  const { name, alias, label, avatarAssetId: avatar_asset_id } = card;
  // Apart from the reader, a party keeps name and label but loses alias, picture and summary.
  if (isApart(db, reader.id, party.id)) return { ...named(party), name, label };
  const professional_summary = summaryOf(moment, reader, card);
  return { ...named(party), name, alias, label, avatar_asset_id, professional_summary };
}

type Call = Moment & { account: Pick<Account, 'id'> };

/** As a list shows it to one of its two sides. */
export function applicationItem(call: Call, reader: Context, row: ApplicationRow): JobApplication {
  const { db } = call;
  // While an application waits, pay is the higher of then and now: applied at 1200, announced
  // today at 1000 for the same period and kind of work, it shows 1200.
  const job = publicJobRecord(call, jobOf(call, row));
  const state = applicationState(call, row);
  const sender = senderOf(row);
  const isReceived = sender.id !== reader.id;
  const contact_available = areInContact(db, row.applicant_id, row.job_author_id);
  // Contact is left out here on purpose of the split below: without it a waiting application can
  // still be decided, but not accepted. An account that answers for both sides can do neither.
  const can_decide =
    isReceived &&
    state.status === 'in_attesa' &&
    mayAct(reader) &&
    !answersForBoth(db, call.account.id, applicantOf(row), jobAuthorOf(row));
  return {
    ...state,
    id: row.id,
    revision: applicationRevision(row),
    opportunity_scope: job.opportunity_scope,
    application_type: row.application_type,
    job_request_id: job.id,
    applicant_context_type: row.applicant_type,
    applicant_context_id: row.applicant_id,
    job_author_context_type: row.job_author_type,
    job_author_context_id: row.job_author_id,
    author_context_type: sender.type,
    author_context_id: sender.id,
    actor_is_job_owner: row.job_author_id === reader.id,
    direction: isReceived ? 'received' : 'sent',
    can_decide,
    can_accept: can_decide && contact_available,
    chat_available: contact_available,
    can_open_chat: contact_available && state.status === 'accettata' && mayAct(reader),
    can_create_agreement: false,
    can_view_agreements: false,
    job,
    changed_job: changedJobOf(call, row),
    applicant: identityOf(call, reader, applicantOf(row)),
    job_owner: identityOf(call, reader, jobAuthorOf(row)),
    created_date: row.created_at,
    contact_available,
    is_historical: state.history_reason !== null,
  };
}

export const applicationDetail = (call: Call, reader: Context, row: ApplicationRow) => ({
  ...applicationItem(call, reader, row),
  message: row.message,
});
