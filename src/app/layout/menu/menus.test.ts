/*
 * Checks the side menu from the services up: links are computed for a person and a context,
 * `drawerMenuSections` turns them into groups, and the groups are flattened to text for
 * comparison. Entries in parentheses are the greyed-out ones. A separate table at the end checks
 * which bottom tab a path belongs to.
 */
import { describe, expect, it } from 'vitest';
import type { Services } from '#backend/services.records.ts';
import { navigationLinks } from '../../shell/navigationLinks.ts';
import { contextsOf, user } from '../layout.fixtures.tsx';
import { bottomTabOfPath } from '../tabs/tabs.ts';
import { drawerMenuSections, type MenuItem } from './menus.ts';

const operation = () => {};
/**
 * Turns each list of names into an object of operations: `['getDashboard']` becomes `{
 * getDashboard: operation }`. An empty list becomes an empty object, which still differs from the
 * null that `menuOf` sets for a missing service.
 */
const everything = Object.fromEntries(
  Object.entries({
    agreementService: [],
    premiumService: [],
    newsService: [],
    companyIntelligenceService: [],
    marketService: ['getDashboard'],
    postService: ['listPending', 'updateModerationStatus'],
    postWorkflow: ['getPostUrl', 'getCommentUrl'],
    reviewModerationService: ['decideReview'],
    adminAccountResetService: ['prepare', 'confirm'],
    adminMonitorService: ['getOverview'],
    companyVerificationService: ['manageVerification'],
    ccnlAdminService: ['getStatus'],
  }).map(([member, names]) => [member, Object.fromEntries(names.map((name) => [name, operation]))]),
);

/**
 * `role` is the person's own role; a role inside a company goes to `contextsOf` instead. The cast
 * on `without` keeps the empty default from being typed as an array that accepts no names.
 */
function menuOf(
  contexts: ReturnType<typeof contextsOf>,
  { role = 'developer', without = [] as string[] } = {},
) {
  // The later spread wins, so a name in `without` replaces the full service with null.
  const services = { ...everything, ...Object.fromEntries(without.map((name) => [name, null])) };
  const person = { ...user, role };
  const links = navigationLinks(
    person,
    contexts.activeContext,
    services as Partial<Services> as Services,
  );
  // Follows the context type, because every profile entry is later pointed at this path.
  const ownerPath =
    contexts.activeContext.context_type === 'company' ? '/GestioneAzienda' : '/ProfiloLavoratore';
  return drawerMenuSections({ user: person, contexts, links, ownerPath });
}

const shown = ({ label, disabled }: MenuItem) => (disabled ? `(${label})` : label);
/**
 * Keyed by title, so the order of entries within a group is compared but the order of the groups
 * is not.
 */
const outline = (sections: ReturnType<typeof menuOf>) =>
  Object.fromEntries(sections.map(({ title, items }) => [title, items.map(shown).join(', ')]));

describe('the side menu', () => {
  it('offers a worker every page, each once', () => {
    // Compares the whole outline, so an extra group or entry fails as well as a missing one.
    expect(outline(menuOf(contextsOf('worker')))).toEqual({
      Navigazione:
        'Community, Network, Messaggi, Annunci, Notifiche, Notizie, Post nascosti, Prove pratiche',
      'Profilo & Identità': 'Profilo lavoratore, Referenze professionali, Post salvati, Progressi',
      'Lavoro & Attività':
        'Area lavoro, Agenda, Smart Matches, I miei accordi, Le mie candidature, Skill Matching',
      Esplora: 'Trova lavoro, Persone & Aziende',
      Performance: 'Analytics lavoratore',
      'Impostazioni & Supporto': 'Impostazioni, Premium, Aiuto, Logout',
    });
  });

  it('offers a company its own groups and greys out what is not open to it', () => {
    const outlined = outline(menuOf(contextsOf('company', { role: 'viewer' })));
    // Looks only at the groups named here; the others may hold anything.
    expect(outlined).toMatchObject({
      'Azienda & Identità': 'Profilo azienda, Gestione azienda, Post salvati',
      'Lavoro & Recruiting':
        'Area azienda, Agenda, (Nuova richiesta), Le richieste aziendali, Candidati, Accordi aziendali, Smart Matches',
      'Radar & Segnali': 'Talent Radar, (Signal Center)',
      Performance: 'Analytics azienda, (Riepilogo aziendale)',
    });
    expect(outlined).not.toHaveProperty('Admin');
    // The same entry that a viewer gets in parentheses must come without them for a recruiter.
    const recruiter = outline(menuOf(contextsOf('company', { role: 'recruiter' })));
    expect(recruiter.Performance).toBe('Analytics azienda, Riepilogo aziendale');
  });

  it('leads every profile entry to the own page, without a query', () => {
    // Skips the first group, which is the one made of leftover links.
    const [, identity] = menuOf(contextsOf('company'));
    const targets = identity!.items.map(({ page, params }) => [page, params]);
    // The first entry began as `ProfiloAzienda` with a `?companyId=` query; both the page and the
    // missing query show that it was rewritten.
    expect(targets.slice(0, 2)).toEqual([
      ['GestioneAzienda', undefined],
      ['GestioneAzienda', undefined],
    ]);
  });

  it('gives administrators their tools, and the one without a place among them on top', () => {
    const outlined = outline(menuOf(contextsOf('worker'), { role: 'admin' }));
    // `Amministrazione` is the drawer's label for the row `Founder Dashboard`, and the last entry
    // is appended by `drawerMenuSections` rather than listed in the group.
    expect(outlined.Admin).toBe(
      'Market Pulse, Amministrazione, Catalogo CCNL, Monitor, Moderazione post, Moderazione recensioni, Verifiche aziende',
    );
    // No group has a row for this page, so its link ends up among the leftovers, which keep the
    // order of the links.
    expect(outlined.Navigazione).toMatch(/^Azzera account, Community/);
  });

  it.each([
    ['agreementService', contextsOf('worker'), 'Lavoro & Attività', '(I miei accordi)'],
    ['premiumService', contextsOf('company'), 'Impostazioni & Supporto', '(Premium)'],
    ['adminMonitorService', contextsOf('worker'), 'Admin', '(Monitor)'],
  ])('greys out what needs %s when it is missing', (missing, contexts, title, entry) => {
    // The admin role is needed for the `Admin` case, since that group does not exist for others;
    // it leaves the other two groups as they are.
    const sections = outline(menuOf(contexts, { role: 'admin', without: [missing] }));
    expect(sections[title]).toContain(entry);
  });

  it('falls back to the worker groups while the company is not known', () => {
    // The context still says company, but an empty company list makes `hasCompany` false.
    const sections = menuOf(contextsOf('company', { companies: [] }));
    expect(sections.map(({ title }) => title)).toContain('Profilo & Identità');
  });
});

// A path outside the tabs gives an empty string.
it.each([
  ['/Home', 'Home'],
  ['/Esplora', 'Lavoro'],
  ['/GestioneAzienda', 'Profilo'],
  ['/Network', ''],
])('%s belongs to the tab "%s"', (path, tab) => {
  expect(bottomTabOfPath(path)).toBe(tab);
});
