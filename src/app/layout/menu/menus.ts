/*
 * Builds the menu as plain data in two stages. `menuSections` picks the worker or the company
 * groups and adds support and, for administrators, the admin group. `drawerMenuSections` then
 * redirects the profile entries, disables those whose page is not among the given links, and
 * gathers the links that no entry used into a group on top. The groups are constants shared by all
 * calls, so entries and lists are copied before they are changed.
 */
import type { AccountRecord } from '#core/identity/auth.ts';
import type { NavigationLink } from '#core/routing/adminLinks.ts';
import type { ActiveContext } from '#core/identity/scope.ts';
import type { UserContextValue } from '#core/identity/userContext.ts';
import type { MenuIconKey } from './menuIcons.ts';

export interface MenuItem {
  label: string;
  icon: MenuIconKey;
  /** One of the three says where the entry leads. */
  page?: string;
  /**
   * Starts with a slash, as in `/admin/monitor`, and is used as it stands.
   */
  path?: string;
  /**
   * An entry with an action skips the availability check, so it is never greyed out by the drawer.
   */
  action?: 'logout';
  /** A query for `page`. */
  params?: string;
  /**
   * Absent on what `menuSections` returns and on entries made straight from a link; the drawer
   * sets it on the rows it checks.
   */
  disabled?: boolean;
}

export interface MenuSection {
  title: string;
  items: MenuItem[];
  danger?: boolean;
}

/** The target is a page's name, a path of its own, or `logout`. */
type Row = readonly [label: string, target: string, icon: MenuIconKey];

/**
 * Sorts each target into one of three members: `logout` becomes an action, `/admin/monitor` a
 * path, and `Lavoro` a page.
 */
function section(title: string, rows: readonly Row[]): MenuSection {
  const items = rows.map(([label, target, icon]): MenuItem => {
    // Has to come before the slash test, which would otherwise take `logout` for a page.
    if (target === 'logout') return { label, icon, action: target };
    return target.startsWith('/') ? { label, icon, path: target } : { label, icon, page: target };
  });
  return { title, items };
}

const workerSections = [
  section('Profilo & Identità', [
    ['Profilo lavoratore', 'ProfiloLavoratore', 'UserRound'],
    ['Referenze professionali', 'ReferenzeProfessionali', 'Award'],
    ['Post salvati', 'PostSalvati', 'Bookmark'],
    ['Progressi', 'Gamification', 'Route'],
  ]),
  section('Lavoro & Attività', [
    ['Area lavoro', 'Lavoro', 'Briefcase'],
    ['Agenda', 'DisponibilitaLavoratore', 'CalendarDays'],
    ['Smart Matches', 'SmartMatches', 'Brain'],
    ['I miei accordi', 'Accordi', 'FileText'],
    ['Le mie candidature', 'Candidature', 'Users'],
    ['Skill Matching', 'SkillMatching', 'Award'],
  ]),
  section('Esplora', [
    ['Trova lavoro', 'Esplora', 'Sparkles'],
    ['Persone & Aziende', 'Cerca', 'Search'],
  ]),
  section('Performance', [['Analytics lavoratore', 'AnalyticsLavoratore', 'BarChart3']]),
];

/**
 * Several pages, such as `Accordi` and `Candidature`, also stand in the worker groups under other
 * labels. Whether an entry is open depends on its page, not on its label.
 */
const companySections = [
  section('Azienda & Identità', [
    ['Profilo azienda', 'ProfiloAzienda', 'Building2'],
    ['Gestione azienda', 'GestioneAzienda', 'Settings'],
    ['Post salvati', 'PostSalvati', 'Bookmark'],
  ]),
  section('Lavoro & Recruiting', [
    ['Area azienda', 'Azienda', 'Briefcase'],
    ['Agenda', 'DisponibilitaLavoratore', 'CalendarDays'],
    ['Nuova richiesta', 'NuovaRichiesta', 'PlusSquare'],
    ['Le richieste aziendali', 'Annunci', 'ListChecks'],
    ['Candidati', 'Candidature', 'Users'],
    ['Accordi aziendali', 'Accordi', 'FileText'],
    ['Smart Matches', 'SmartMatches', 'Brain'],
  ]),
  section('Esplora talenti', [['Persone & Aziende', 'Cerca', 'Search']]),
  section('Radar & Segnali', [
    ['Talent Radar', 'CompanyRadar', 'Radar'],
    ['Signal Center', 'SignalCenter', 'Radio'],
  ]),
  section('Performance', [
    ['Analytics azienda', 'AnalyticsAzienda', 'LineChart'],
    ['Company Intelligence', 'CompanyIntelligence', 'TrendingUp'],
  ]),
];

const supportSection = section('Impostazioni & Supporto', [
  ['Impostazioni', 'Impostazioni', 'Settings'],
  ['Premium', 'Premium', 'Crown'],
  ['Aiuto', 'Aiuto', 'HelpCircle'],
  ['Logout', 'logout', 'LogOut'],
]);

/**
 * `section` gives no `danger`, so it is added around the result. The title also serves to find
 * this group again in the drawer.
 */
const adminSection: MenuSection = {
  ...section('Admin', [
    ['Market Pulse', 'MarketIntelligence', 'BarChart3'],
    ['Founder Dashboard', 'AdminDashboard', 'Activity'],
    ['Catalogo CCNL', 'AdminCnelImport', 'FileText'],
    ['Monitor', '/admin/monitor', 'Monitor'],
    ['Moderazione post', 'ModerazionePost', 'ShieldAlert'],
    ['Moderazione recensioni', 'ModerazioneRecensioni', 'ShieldCheck'],
  ]),
  danger: true,
};

/** The whole menu of a context, whether or not each page can be served yet. */
export function menuSections({
  user,
  hasCompany,
  companyId,
  activeContext,
}: {
  user: Pick<AccountRecord, 'role'> | null;
  hasCompany: boolean;
  companyId: string | null;
  activeContext: ActiveContext;
}): MenuSection[] {
  // Either type field may say company, but without a company the worker groups are used.
  const asCompany =
    hasCompany && [activeContext.type, activeContext.context_type].includes('company');
  // The first value that is neither null nor undefined wins, with the caller's `companyId` last.
  // For an id of `c1` the company profile gets `?companyId=c1`; without an id it gets no query.
  const id = activeContext.companyId ?? activeContext.context_id ?? companyId;
  const withId = (item: MenuItem) =>
    item.page === 'ProfiloAzienda' && id ? { ...item, params: `?companyId=${id}` } : item;
  // Only the context's groups are copied here. The support and admin groups are the shared
  // constants themselves, so a caller must copy them before changing them.
  return [
    ...(asCompany ? companySections : workerSections).map((group) => ({
      ...group,
      items: group.items.map(withId),
    })),
    supportSection,
    ...(user?.role === 'admin' ? [adminSection] : []),
  ];
}

const drawerLabels: Readonly<Record<string, string>> = {
  CompanyIntelligence: 'Riepilogo aziendale',
  AdminDashboard: 'Amministrazione',
  AdminAccountReset: 'Azzera account',
};
/**
 * Whichever of these a row names, the drawer sends it to the owner's page.
 */
const ownProfilePages = new Set(['ProfiloLavoratore', 'ProfiloAzienda', 'GestioneAzienda']);

/**
 * The side menu of the signed-in layout: the context's menu with every profile entry leading to
 * one's own page, what is not open to this person greyed out, and the remaining pages on top.
 */
export function drawerMenuSections({
  user,
  contexts: { activeContext, companies },
  links,
  ownerPath,
}: {
  user: Pick<AccountRecord, 'role'> | null;
  contexts: Pick<UserContextValue, 'activeContext' | 'companies'>;
  /**
   * Each link begins with its page and label. A page found here counts as open to this person.
   */
  links: readonly NavigationLink[];
  /**
   * Must begin with a slash, because the first character is cut off to get the page's name.
   */
  ownerPath: string;
}): MenuSection[] {
  const ownerPage = ownerPath.slice(1);
  // The owner's page is added by hand so that profile entries stay enabled even if no link names
  // it.
  const available = new Set([...links.map(([page]) => page), ownerPage]);
  // These two worker pages are enabled in the same way, whether or not a link names them.
  if (activeContext.context_type === 'worker') {
    available.add('AnalyticsLavoratore').add('Gamification');
  }
  // Filled while the groups are rewritten and read afterwards to find the leftover links.
  const used = new Set<string>();

  // Drops the query, since the owner's page is reached without an id, and returns a new object so
  // the shared rows stay unchanged.
  const rewrite = ({ params: _own, ...item }: MenuItem): MenuItem => {
    // An action has neither page nor path, so going on would fail at `item.path!`.
    if (item.action) return item;
    const page = ownProfilePages.has(item.page ?? '') ? ownerPage : item.page;
    // A path is compared without its slash: `/admin/monitor` is looked up as `admin/monitor`.
    const key = page ?? item.path!.slice(1);
    if (available.has(key)) used.add(key);
    // The conditional spread keeps a path entry from gaining an undefined `page`.
    return {
      ...item,
      ...(page && { page }),
      label: drawerLabels[key] ?? item.label,
      disabled: !available.has(key),
    };
  };
  const sections = menuSections({
    user,
    hasCompany: companies.length > 0,
    companyId: activeContext.context_type === 'company' ? activeContext.context_id : null,
    activeContext,
  }).map((group) => ({ ...group, items: group.items.map(rewrite) }));

  const verification = 'AdminCompanyVerification';
  // Searches the copied groups, so the push below does not reach the shared admin constant.
  const admin = sections.find((group) => group.title === adminSection.title);
  // Unlike the fixed rows, this entry is left out when it is not available instead of being greyed
  // out.
  if (admin && available.has(verification)) {
    // Without this mark the page would appear a second time among the leftovers.
    used.add(verification);
    admin.items.push({ page: verification, label: 'Verifiche aziende', icon: 'ShieldCheck' });
  }

  // Has to run after the groups are rewritten, because until then `used` is empty and every link
  // would count as left over.
  const others = links
    .filter(([page]) => !used.has(page))
    .map(([page, label]): MenuItem => {
      return { page, label, icon: page === 'Home' ? 'UserRound' : 'Search' };
    });
  return others.length ? [{ title: 'Navigazione', items: others }, ...sections] : sections;
}
