import { characters, opportunityScope } from '#core/data/exact.ts';
import { actingAs, type PostScope } from '#core/identity/actingScope.ts';
import { publicWebOrigin } from '#core/routing/address.ts';
import type { DiscoveryService } from '#features/jobs/discovery/discovery.records.ts';

export interface JobReference {
  id: string;
  opportunityScope: 'flash' | 'career';
}

export const opportunityLabels = { flash: 'Flash', career: 'Carriera' };

const isJobId = (id: unknown): id is string =>
  // oxlint-disable-next-line no-control-regex
  characters(1, 160)(id) && id === id.trim() && !/[\u0000-\u001f\u007f]/.test(id);

export function buildSharedJobLink(id: unknown, scope: unknown): string {
  if (!isJobId(id) || !opportunityScope(scope)) throw new Error('INVALID_SHARED_JOB');
  const query = `quillorantJob=${encodeURIComponent(id)}&opportunity_scope=${scope}`;
  return `${publicWebOrigin()}/Esplora?${query}`;
}

/** The job of a message: its last line, spelt exactly as `buildSharedJobLink` spells it. */
export function parseSharedJobLink(content: string): JobReference | null {
  const line = content.trim().split('\n').at(-1)!;
  const query = line.includes('quillorantJob=') ? URL.parse(line)?.searchParams : null;
  const [id, scope] = [query?.get('quillorantJob'), query?.get('opportunity_scope')];
  if (!isJobId(id) || !opportunityScope(scope)) return null;
  return line === buildSharedJobLink(id, scope) ? { id, opportunityScope: scope } : null;
}

/** What a person wrote above the link. */
export const withoutJobLink = (content: string) =>
  content.trim().split('\n').slice(0, -1).join('\n');

/** A message where there is no room for its card: in the inbox, in a quote. */
export const withoutAddress = (content: string) =>
  parseSharedJobLink(content) ? withoutJobLink(content) || 'Annuncio condiviso' : content;

/** Fails unless the announcement is still open, and visible to this reader. */
export async function readSharedJob(
  service: DiscoveryService,
  scope: PostScope,
  job: JobReference,
) {
  const { id: job_id, opportunityScope: opportunity_scope } = job;
  const { jobs } = await service.findPublic({ ...actingAs(scope), job_id, opportunity_scope });
  return jobs[0]!;
}
