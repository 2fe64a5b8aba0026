import type { UserContextValue } from '#core/userContext.ts';

type Contexts = Pick<UserContextValue, 'activeContext' | 'workerProfile' | 'companies'>;

/** How Home greets who acts now, and as whom they act when they could choose. */
export function welcome({ activeContext, workerProfile, companies }: Contexts, now = new Date()) {
  const hour = now.getHours();
  const isCompany = activeContext.context_type === 'company';
  const company = companies.find(({ id }) => id === activeContext.context_id);
  const name = (isCompany ? company?.name : workerProfile?.full_name || workerProfile?.name) ?? '';
  const acting = isCompany ? name : name.trim().split(/\s+/)[0];
  const wish = hour < 12 ? 'Buongiorno' : hour < 18 ? 'Buon pomeriggio' : 'Buonasera';
  const hasChoice = workerProfile !== null && companies.length > 0;
  return {
    greeting: acting ? `${wish}, ${acting}` : wish,
    modeLabel: hasChoice ? `${isCompany ? 'Azienda' : 'Lavoratore'} · ${name}` : null,
  };
}
