import { type SettingsGroup, settingsSections } from './paths.ts';

interface SettingsLocation {
  group: SettingsGroup;
  section: string | null;
}

const start = { group: 'notifications', section: null } as const;

/** The one value of a parameter; `undefined` when it is repeated, so that none is believed. */
function only(query: URLSearchParams, name: string): string | null | undefined {
  const values = query.getAll(name);
  return values.length > 1 ? undefined : (values[0] ?? null);
}

/** Addresses of the older settings page, which are still in links and bookmarks. */
function parseSettingsTab(search = '') {
  const query = new URLSearchParams(search);
  const [named, section] = [only(query, 'tab'), only(query, 'section')];
  const isMusicOrRadar = section === 'spotify' || section === 'radar';
  if (named === undefined || section === undefined) return { tab: 'notifications', section: null };
  const tab = named ?? (isMusicOrRadar ? 'privacy' : 'notifications');
  const known = ['notifications', 'account', 'privacy'].includes(tab) ? tab : 'notifications';
  return { tab: known, section: known === 'privacy' && isMusicOrRadar ? section : null };
}

/** Which part of the settings an address opens. */
export function parseSettingsLocation(search = ''): SettingsLocation {
  const query = new URLSearchParams(search);
  const [named, section] = [only(query, 'group'), only(query, 'section')];
  if (named === undefined || section === undefined || only(query, 'tab') === undefined) {
    return start;
  }
  if (named !== null) {
    const group = Object.hasOwn(settingsSections, named) ? (named as SettingsGroup) : start.group;
    const sections: readonly unknown[] = settingsSections[group];
    return { group, section: sections.includes(section) ? section : null };
  }
  const old = parseSettingsTab(search);
  if (old.section === 'spotify') return { group: 'connections', section: old.section };
  const group = old.tab === 'privacy' ? 'profile' : (old.tab as SettingsGroup);
  return { group, section: old.section };
}
