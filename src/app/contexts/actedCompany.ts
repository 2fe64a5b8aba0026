import {
  getLocalStore,
  readVersionedDraft,
  removeVersionedDraft,
  writeVersionedDraft,
} from '#core/data/versionedDraft.ts';

export interface ActedCompany {
  id: string;
  name: string;
}

/** Signing out removes it, by the account's id in its name. */
const keyOf = (accountId: string) => `acted-company:${accountId}`;

/** The company for which the account acted last on this device, also before a reload. */
export function recallCompany(accountId: string): ActedCompany | null {
  const { id, name } = readVersionedDraft(getLocalStore(), keyOf(accountId))?.values ?? {};
  return typeof id === 'string' && typeof name === 'string' ? { id, name } : null;
}

export function rememberCompany(accountId: string, company: ActedCompany | null): void {
  const store = getLocalStore();
  if (company) writeVersionedDraft(store, keyOf(accountId), { values: company });
  else removeVersionedDraft(store, keyOf(accountId));
}
