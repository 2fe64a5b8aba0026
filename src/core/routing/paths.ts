import { isContextId, isRecord } from '#core/data/guards.ts';
import { type ContextType, isContextType } from '#core/identity/scope.ts';

export interface ProfileTarget {
  context_type: ContextType;
  context_id: string;
}

type Context = { context_type?: unknown; context_id?: unknown } | null;

/** Whether both name the same worker or company. */
export const isSameContext = (one: Context, other: Context): boolean =>
  one?.context_type === other?.context_type && one?.context_id === other?.context_id;

const profileAddress: Readonly<Record<ContextType, string>> = {
  worker: '/ProfiloLavoratore?workerId=',
  company: '/ProfiloAzienda?companyId=',
};

/** The public page of a worker or company; null when the id could not stand in an address. */
export function profilePath(
  identity:
    | { context_type?: string | null; type?: string | null; context_id?: string | null }
    | null
    | undefined,
): string | null {
  const type = identity?.context_type ?? identity?.type;
  const id = identity?.context_id;
  return isContextType(type) && isContextId(id) ? profileAddress[type] + id : null;
}

/** Reads back exactly what `profilePath` writes; any other spelling names no profile. */
export function parseProfileRoute(address: string): ProfileTarget | null {
  for (const type of ['worker', 'company'] as const) {
    const id = address.slice(profileAddress[type].length);
    if (address.startsWith(profileAddress[type]) && isContextId(id)) {
      return { context_type: type, context_id: id };
    }
  }
  return null;
}

export function conversationPath(conversationId: unknown): string | null {
  return isContextId(conversationId) ? `/Messaggi?conversationId=${conversationId}` : null;
}

const pageAliases: Readonly<Record<string, string>> = {
  CompanyProfile: 'ProfiloAzienda',
  WorkerProfile: 'ProfiloLavoratore',
};

/** The address of a page by its name in the route table. */
export function pagePath(name: string): string {
  const page = Object.hasOwn(pageAliases, name) ? pageAliases[name]! : name;
  return `/${page
    .trim()
    .replace(/\s+/g, '-')
    .replace(/[^A-Za-z0-9_-]/g, '')}`;
}

/** The page of the tab "Lavoro". */
export function hubPath(type: ContextType | null): string {
  return type === 'company' ? '/Azienda' : '/Lavoro';
}

export function ownerProfilePath(type: ContextType | null, section: string | null = null): string {
  const page = type === 'company' ? '/GestioneAzienda' : '/ProfiloLavoratore';
  return section === 'visibility' ? `${page}?manage=visibility` : page;
}

/** What an address can open over the owner's own page. */
const managedPanels = ['visibility', 'endorsements', 'inbound', 'verification'] as const;
export type ManagedPanel = (typeof managedPanels)[number];

export const asksForPanel = (search: string) =>
  managedPanels.some((panel) => hasSingleQueryValue(search, 'manage', panel));

/** Whether a profile address asks for the owner's own page rather than for somebody's public one. */
export function isOwnerProfileQuery(search: string): boolean {
  const names = [...new URLSearchParams(search).keys()];
  return names.length === 0 || (names.length === 1 && asksForPanel(search));
}

export function hasSingleQueryValue(search: string, name: string, value: string): boolean {
  const values = new URLSearchParams(search).getAll(name);
  return values.length === 1 && values[0] === value;
}

/** The groups of the settings page with the sections that an address may open in each. */
export const settingsSections = {
  account: [],
  profile: ['radar', 'visibility'],
  connections: ['spotify', 'calendar'],
  notifications: [],
  preferences: [],
  data: ['rights', 'erasure'],
  support: [],
  company: [],
} as const satisfies Record<string, readonly string[]>;
export type SettingsGroup = keyof typeof settingsSections;

export function settingsPath(group: string, section: string | null = null): string {
  const known = Object.hasOwn(settingsSections, group) ? (group as SettingsGroup) : 'notifications';
  const sections: readonly string[] = settingsSections[known];
  const kept = section !== null && sections.includes(section);
  return `/Impostazioni?group=${known}${kept ? `&section=${section}` : ''}`;
}

export const spotifySettingsPath = '/Impostazioni?tab=privacy&section=spotify';
export const calendarSettingsPath = '/DisponibilitaLavoratore?section=calendar';

/** A backslash or a control character can make a browser read another host into an address. */
export function hasUnsafeCharacter(address: string): boolean {
  return /[\\\p{Cc}]/u.test(address);
}

/** Where a navigation state says to go back to, as long as that stays inside the application. */
export function safeReturnPath<F extends string | null = null>(
  state: unknown,
  fallback: F = null as F,
): string | F {
  const path = isRecord(state) && typeof state.returnTo === 'string' ? state.returnTo.trim() : '';
  const local = path.startsWith('/') && !path.startsWith('//') && !hasUnsafeCharacter(path);
  return local ? path : fallback;
}

export interface PageAddress {
  pathname: string;
  search: string;
}

/** People type and share links in any letter case and with a slash at the end. */
export function comparablePath(pathname: string): string {
  return pathname.replace(/\/+$/, '').toLowerCase() || '/';
}

function isWorkerPublicRoute({ pathname, search }: PageAddress): boolean {
  const path = comparablePath(pathname);
  if (path !== '/profilolavoratore') return /^\/(?:profile\/|@)[^/]+$/.test(path);
  const query = new URLSearchParams(search);
  return ['workerId', 'profileId', 'alias'].some((name) => query.get(name));
}

function isCompanyPublicRoute({ pathname }: PageAddress): boolean {
  return /^\/azienda\/@[^/]+$/.test(comparablePath(pathname));
}

export function isPublicProfileRoute(address: PageAddress): boolean {
  return isWorkerPublicRoute(address) || isCompanyPublicRoute(address);
}

/** Where a browser has the form for signing in. */
export const devAccessPath = '/dev-access';

export function isDevAccessRoute({ pathname }: Pick<PageAddress, 'pathname'>): boolean {
  return comparablePath(pathname) === devAccessPath;
}

/** Addresses that only lead to Home. */
export const leadingHome: readonly string[] = ['/', devAccessPath, '/Onboarding'];
