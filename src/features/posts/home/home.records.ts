import { hasProfileChoice, type UserContextValue } from '#core/identity/userContext.ts';

type Contexts = Pick<UserContextValue, 'activeContext' | 'workerProfile' | 'companies'>;

/** People are greeted by their first name, companies by their whole one. */
export function greet(name: string, isCompany: boolean, now = new Date()): string {
  const hour = now.getHours();
  const wish = hour < 12 ? 'Buongiorno' : hour < 18 ? 'Buon pomeriggio' : 'Buonasera';
  const called = isCompany ? name : name.trim().split(/\s+/)[0];
  return called ? `${wish}, ${called}` : wish;
}

/** Empty when it is not known. */
export function actingName({ activeContext, workerProfile, companies }: Contexts): string {
  const company = companies.find(({ id }) => id === activeContext.context_id);
  const isCompany = activeContext.context_type === 'company';
  return (isCompany ? company?.name : workerProfile?.full_name || workerProfile?.name) ?? '';
}

/** How Home greets who acts now, and as whom they act when they could choose. */
export function welcome(contexts: Contexts, now?: Date) {
  const isCompany = contexts.activeContext.context_type === 'company';
  const name = actingName(contexts);
  return {
    greeting: greet(name, isCompany, now),
    modeLabel: hasProfileChoice(contexts)
      ? `${isCompany ? 'Azienda' : 'Lavoratore'} · ${name}`
      : null,
  };
}
