/*
 * Builds the menu as one ordered list: administrator links first, then those rows of a fixed table
 * whose condition holds. The company page is inserted last, because its place depends on what
 * ended up in front. Nothing is kept between calls; the result follows from user, scope and
 * services alone.
 */
import type { Services } from '#backend/services.records.ts';
import { adminMenuLinks, type NavigationLink } from '#core/routing/adminLinks.ts';
import type { AccountRecord } from '#core/identity/auth.ts';
import { type ActiveContext, isActingRole } from '#core/identity/scope.ts';

/** The pages open to this person in this context, in the order in which menus offer them. */
export function navigationLinks(
  user: AccountRecord,
  scope: ActiveContext,
  services: Services,
): NavigationLink[] {
  const inCompany = scope.context_type === 'company';
  const manages = isActingRole(scope.role);
  // The order of rows is the order in the menu. A row of two is open to everybody; a third element
  // is a condition, and any truthy value, such as a service object, opens the page.
  const pages: readonly [page: string, label: string, open?: unknown][] = [
    ['Home', 'Community'],
    ['Esplora', 'Esplora'],
    ['Lavoro', 'Lavoro'],
    ['Network', 'Network'],
    ['Cerca', 'Cerca'],
    ['Messaggi', 'Messaggi'],
    ['Candidature', 'Candidature'],
    ['Annunci', 'Annunci'],
    ['Accordi', 'Accordi', services.agreementService],
    ['Premium', 'Premium', services.premiumService],
    ['PostSalvati', 'Post salvati'],
    ['SmartMatches', 'Suggerimenti'],
    ['SkillMatching', 'Competenze e lavori'],
    ['Notifiche', 'Notifiche'],
    ['News', 'Notizie', services.newsService],
    ['DisponibilitaLavoratore', 'Agenda'],
    ['Impostazioni', 'Impostazioni'],
    ['PostNascosti', 'Post nascosti'],
    ['Aiuto', 'Aiuto'],
    ['ReferenzeProfessionali', 'Referenze'],
    ['ProvePratiche', 'Prove pratiche'],
    ['CompanyRadar', 'Radar', inCompany],
    ['AnalyticsAzienda', 'Statistiche', inCompany],
    [
      'CompanyIntelligence',
      'Riepilogo aziendale',
      inCompany && manages && services.companyIntelligenceService,
    ],
  ];
  // The length tells a row without a condition from one whose service is undefined: the latter
  // still has three elements and is left out. Mapping to pairs keeps service objects out of the
  // links.
  const links = [
    ...adminMenuLinks(user, services),
    ...pages
      .filter((page) => page.length === 2 || page[2])
      .map(([page, label]): NavigationLink => [page, label]),
  ];
  // Index 1 is right after whatever comes first: Home, Azienda, Esplora without administrator
  // links, or AdminDashboard, Azienda, Home with them.
  if (inCompany) links.splice(1, 0, ['Azienda', 'Azienda']);
  return links;
}
