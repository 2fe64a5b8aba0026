/*
 * Adds up the applications and offers of a job that still await an answer, and words the result as
 * a warning. `countWaiting` reads page after page until no cursor is left, and `describeWaiting`
 * turns the totals into a sentence or null.
 */
import { counted } from '#core/display/format.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { JobApplicationsService } from '#features/jobs/adapter/applicationCalls.records.ts';
import {
  type ApplicationPage,
  applicationPageSize,
} from '#features/jobs/applications/jobApplication.records.ts';

/** Who would be left without an answer if a job were closed now, and who was accepted for it. */
export interface JobWaiting {
  applications: number;
  offers: number;
  accepted: number;
}

export async function countWaiting(
  service: JobApplicationsService,
  asked: Acting & { job_request_id: string },
  assertCurrent: () => void,
): Promise<JobWaiting> {
  const found = { applications: 0, offers: 0, accepted: 0 };
  let cursor: ApplicationPage['next_cursor'] = null;
  do {
    const command = { ...asked, cursor, limit: applicationPageSize };
    // `assertCurrent` goes along with every page, and a failure on one rejects the whole count, so
    // no partial total is returned.
    const page: ApplicationPage = await service.applicationsForJob(command, { assertCurrent });
    for (const { status, application_type: type } of page.items) {
      if (status === 'accettata') found.accepted += 1;
      // Applications in any status other than these two are not counted.
      if (status === 'in_attesa') found[type === 'job_offer' ? 'offers' : 'applications'] += 1;
    }
    cursor = page.next_cursor;
  } while (cursor);
  return found;
}

/** Null while nobody is concerned. */
export function describeWaiting({ applications, offers, accepted }: JobWaiting): string | null {
  const waiting = [
    applications > 0 && counted(applications, 'candidatura', 'candidature'),
    offers > 0 && counted(offers, 'proposta', 'proposte'),
  ].filter(Boolean);
  const all = applications + offers;
  // With 2 applications and 1 offer it starts with 3 and puts both parts in brackets; with 1
  // application the part stands alone and the verb is singular.
  const who = waiting.length > 1 ? `${all} (${waiting.join(' e ')})` : waiting[0];
  const end = all === 1 ? 'Finisce' : 'Finiscono';
  const lines = [
    waiting.length > 0 &&
      `In attesa di risposta: ${who}. ${end} con l’annuncio, e chi aspetta riceve un avviso.`,
    accepted > 0 && 'Ciò che è già stato accettato resta valido.',
  ].filter(Boolean);
  return lines.join(' ') || null;
}
