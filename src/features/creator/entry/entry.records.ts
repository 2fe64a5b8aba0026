import { pagePath, profilePath } from '#core/routing/paths.ts';

/** Where the address says to go after the creator; null leaves it to the history. */
export function returnPath(query: URLSearchParams): string | null {
  const page = query.get('returnTo');
  if (!page) return null;
  const profiles = new Map([
    ['ProfiloLavoratore', { type: 'worker', context_id: query.get('workerId') }],
    ['ProfiloAzienda', { type: 'company', context_id: query.get('companyId') }],
  ]);
  return profilePath(profiles.get(page)) ?? pagePath(page);
}

/** Whether the address asks for another profile than the acting one. */
export function isMeantForAnother(
  query: URLSearchParams,
  acting: { context_type: string; context_id: string },
): boolean {
  const type = query.get('contextType');
  const id = (type === 'worker' || type === 'company') && query.get(`${type}Id`);
  return Boolean(id) && (type !== acting.context_type || id !== acting.context_id);
}
