import { useState } from 'react';
import { hasStatus, isAccessLost } from '#core/data/refusals.ts';
import { useResource } from '#core/hooks/useResource.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';
import {
  type CurrentSearch,
  type Expectations,
  filtersFromCurrentSearch,
  type SavedFilters,
  type SavedSearch,
  type SavedSearchCommand,
  type SavedSearchContent,
  type SavedSearchesService,
  type SavedSearchInventory,
  type SearchType,
  usableFilters,
} from './savedSearch.records.ts';

export type SavedSearchDraft = {
  expected: Expectations;
  search_id?: string;
  /** The Radar compares with a job, which is not saved. */
  focusOmitted?: boolean;
} & (
  | { action: 'create' | 'update'; content: SavedSearchContent }
  | { action: 'archive'; content?: undefined }
);

export type MutationStatus =
  'idle' | 'pending' | 'uncertain' | 'conflict' | 'invalid' | 'forbidden';

const expectationsOf = (inventory: SavedSearchInventory, search?: SavedSearch): Expectations => ({
  expected_inventory_revision: inventory.inventory_revision,
  expected_revision: search?.revision ?? 0,
  expected_write_version: inventory.write_access.version,
});

function refusalOf(error: unknown): MutationStatus {
  if (isAccessLost(error)) return 'forbidden';
  return hasStatus(404, 409)(error) ? 'conflict' : 'invalid';
}

/** Laid over what the draft began with, also over a newer one after a conflict. */
export type TypedSearch = Partial<Omit<SavedSearchContent, 'filters'>> & {
  filters?: Partial<SavedFilters>;
};

const noDraft: { draft: SavedSearchDraft | null; typed: TypedSearch } = { draft: null, typed: {} };

interface Options {
  service: SavedSearchesService;
  acting: Acting;
  searchType: SearchType;
  foreground: boolean;
}

/** The searches of one context, and the one draft through which they are changed. */
export function useSavedSearches({ service, acting, searchType, foreground }: Options) {
  const asking = { ...acting, search_type: searchType };
  const key = JSON.stringify(asking);
  // A name and its filters are found again by whoever has to sign in before they can be saved.
  const kept = useKeptForm(`saved search ${key}`, noDraft);
  const [question, setQuestion] = useState<SavedSearchDraft | null>(null);
  const opened = question ?? kept.values.draft;
  function setOpened(next: SavedSearchDraft | null): void {
    setQuestion(next?.content ? null : next);
    kept.change({ draft: next?.content ? next : null, ...(!next && { typed: {} }) });
  }
  const store = useResource({
    key,
    active: foreground,
    keptAs: `saved search ${key}`,
    outlivesPage: true,
    read: (assertCurrent) =>
      service.manageSavedSearches({ ...asking, action: 'list' }, { assertCurrent }),
    send: (command: SavedSearchCommand) => service.manageSavedSearches(command),
    onSettled: ({ end }) => end === 'done' && setOpened(null),
  });
  const { command, saving, isLocked } = store;
  const settled = command.status === 'refused' ? refusalOf(command.error) : 'idle';
  const unsettled = command.status === 'unknown' ? 'uncertain' : settled;
  const status: MutationStatus = saving ? 'pending' : unsettled;

  const inventory = status === 'forbidden' ? null : store.value;
  const target = inventory?.searches.find(({ id }) => id === opened?.search_id);
  const canManage = inventory?.write_access.can_manage === true;
  const draft = canManage && (target || !opened?.search_id) ? opened : null;
  /** Somebody archived it meanwhile, or took the right away: what was typed has no place any more. */
  const isDraftLost = inventory !== null && draft === null && Boolean(opened?.content);
  const alertsSupported = acting.context_type === 'worker' && searchType === 'jobs';

  function open(next: SavedSearchDraft | null): void {
    if (store.isBusy) return;
    store.dismiss();
    setOpened(next);
  }

  /** A channel starts switched on only where the consent to it was recorded. */
  const alertsOf = (search?: SavedSearch) =>
    alertsSupported && {
      notify_in_app: Boolean(search?.alerts_consented_at && search.notify_in_app),
      notify_email: Boolean(search?.alerts_consented_at && search.notify_email),
    };

  function contentOf(search: SavedSearch): SavedSearchContent | null {
    const filters = usableFilters(search.filters, searchType);
    return filters && { name: search.name, filters, ...alertsOf(search) };
  }

  return {
    inventory,
    isReading: store.status === 'loading' || store.refreshing,
    hasFailed: store.error !== null || status === 'forbidden',
    canManage,
    alertsSupported,
    status,
    isBusy: store.isBusy,
    isLocked,
    draft,
    /** The search that the draft is about, as it was read last. */
    target,
    isDraftLost,
    typed: kept.values.typed,
    type: (part: TypedSearch) => kept.change({ typed: { ...kept.values.typed, ...part } }),
    reload() {
      if (isDraftLost) open(null);
      void store.refresh().then((isRead) => isRead && status === 'forbidden' && store.dismiss());
    },
    retryMutation: () => void store.repeat(),
    close: () => open(null),
    create(current: CurrentSearch) {
      const filters = filtersFromCurrentSearch(current, searchType);
      if (!inventory || !filters) return;
      open({
        action: 'create',
        expected: expectationsOf(inventory),
        focusOmitted: Boolean(current.focus),
        content: { name: '', filters, ...alertsOf() },
      });
    },
    edit(search: SavedSearch) {
      const content = contentOf(search);
      if (!inventory || !content) return;
      const expected = expectationsOf(inventory, search);
      open({ action: 'update', search_id: search.id, expected, content });
    },
    archive(search: SavedSearch) {
      if (!inventory) return;
      open({
        action: 'archive',
        search_id: search.id,
        expected: expectationsOf(inventory, search),
      });
    },
    /** After a refusal: what was typed stays, over the search and the list as they were read since. */
    rebase() {
      if (!draft || !inventory || isLocked) return;
      const content = draft.content && target && contentOf(target);
      const expected = expectationsOf(inventory, target);
      open(content ? { ...draft, expected, content } : { ...draft, expected });
    },
    submit(content?: SavedSearchContent) {
      if (!draft || isLocked || status === 'conflict' || tellOffline()) return;
      // The editor goes while nothing can be read, and is filled from here when it comes back.
      if (content && draft.content) setOpened({ ...draft, content });
      const { action, search_id, expected } = draft;
      void store.give({
        ...asking,
        ...expected,
        // A colleague may have changed the role since it was begun.
        expected_write_version: inventory!.write_access.version,
        ...content,
        ...(search_id && { search_id }),
        action,
        mutation_id: crypto.randomUUID(),
      });
    },
  };
}

export type SavedSearches = ReturnType<typeof useSavedSearches>;
