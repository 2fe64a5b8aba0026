/*
 * Keeps the state of the Radar settings and moves it from loading to ready, through saving, and on
 * to ready or error. Edits touch only a local draft, mirrored in the drafts store when one is
 * given; saving turns that draft into a command, compares the reply with it and reads again before
 * reporting success. Each load and each save begins a new turn in latest, and an answer that
 * returns after its turn has passed is dropped. When the outcome of a save is unclear, a further
 * read settles it or the state becomes an error.
 */
import { createLatest, type IsCurrent } from '#core/data/currency.ts';
import { createBackendError, errorStatus } from '#core/data/errors.ts';
import { isConflict } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import {
  type RadarPreference,
  type RadarPreferences,
  settingsPreferences,
} from '#features/network/consent/radarConsent.records.ts';
import type { SettingsDrafts } from '#features/settings/page/settingsDrafts.controller.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import {
  buildRadarPreferencesUpdate,
  confirmsDraft,
  draftToStore,
  lacksIdentity,
  type RadarConsentMessage,
  type RadarConsentService,
  restoreDraft,
  type StoredRadarDraft,
} from './consent.records.ts';

export interface RadarConsentState {
  phase: 'loading' | 'ready' | 'saving' | 'error';
  data: RadarPreferences | null;
  draft: RadarPreference | null;
  message: RadarConsentMessage | null;
}

interface Options {
  service: RadarConsentService;
  acting: Acting;
  drafts?: Pick<SettingsDrafts, 'read' | 'write'> | undefined;
}

const draftKey = 'radar';
const nothing = { data: null, draft: null, message: null };

/** Shows only consents that were read from the backend: every save is followed by a read. */
export function createRadarPreferencesController({ service, acting, drafts }: Options) {
  const state = createSnapshot<RadarConsentState>({ ...nothing, phase: 'loading' });
  const latest = createLatest();
  /** Until the next read: a withdrawn consent that never arrived must not look as if it had. */
  let isUnconfirmed = false;

  // Drops the data together with the kept draft, so nothing stays editable until a later read
  // succeeds.
  function fail(): void {
    drafts?.write(draftKey, null);
    state.publish({ ...nothing, phase: 'error' });
  }

  // When a kept draft is refused, the reason replaces the message passed in; when it is restored,
  // that message stays beside it. After a save no draft is kept any more, so 'saved' or 'conflict'
  // gets through.
  function show(data: RadarPreferences, message: RadarConsentMessage | null): void {
    const stored = drafts?.read(draftKey) as StoredRadarDraft | null | undefined;
    const found = stored ? restoreDraft(data, stored) : message;
    // restoreDraft gives an object for a draft and a string for a refusal. The truthiness test is
    // needed because typeof null is also 'object'.
    if (found && typeof found === 'object') {
      state.publish({ phase: 'ready', data, draft: found, message });
      return;
    }
    drafts?.write(draftKey, null);
    state.publish({ phase: 'ready', data, draft: data.preference, message: found });
  }

  const read = async () =>
    settingsPreferences(await service.manageRadarPreferences({ ...acting, action: 'get' }));

  async function load(message: RadarConsentMessage | null = null): Promise<void> {
    const isLatest = latest.begin();
    try {
      const data = await read();
      if (!isLatest()) return;
      // The doubt outranks the caller's message. The flag falls only after a read has been shown,
      // so a failed read carries it over to the next attempt.
      show(data, isUnconfirmed ? 'unconfirmed' : message);
      isUnconfirmed = false;
    } catch {
      if (isLatest()) fail();
    }
  }

  // The gate for both edit and save: null while loading, saving or in error, and without the right
  // to manage.
  function editable() {
    const { phase, data, draft } = state.getSnapshot();
    return phase === 'ready' && data?.can_manage && draft ? { data, draft } : null;
  }

  function commandOf({ data, draft }: { data: RadarPreferences; draft: RadarPreference }) {
    try {
      return buildRadarPreferencesUpdate(data, draft);
    } catch {
      // The caught refusal is not inspected; its cause is worked out again from the draft. The
      // phase stays 'ready', so the choices remain on screen to be corrected.
      const isNameless = acting.context_type === 'worker' && lacksIdentity(draft);
      state.patch({ message: isNameless ? 'identity_required' : 'invalid' });
      return null;
    }
  }

  async function save(): Promise<void> {
    const shown = editable();
    const command = shown && commandOf(shown);
    // The command is built first, so a refused draft gets its message even when offline, and the
    // offline check runs only when there is something to send.
    if (!shown || !command || tellOffline()) return;
    const isLatest = latest.begin();
    // Cleared before sending, or the read that follows would restore this draft over the stored
    // values.
    drafts?.write(draftKey, null);
    state.patch({ phase: 'saving', message: null });
    try {
      const reply = settingsPreferences(
        await service.manageRadarPreferences({ ...acting, ...command }),
      );
      // A reply that differs from the draft is thrown into the catch below, where it takes the
      // same path as a lost reply.
      if (!confirmsDraft(reply, shown.draft)) {
        throw createBackendError(503, 'INVALID_SETTINGS_RADAR_RECEIPT');
      }
      if (isLatest()) await load('saved');
    } catch (error) {
      if (!isLatest()) return;
      // A conflict or a 403 is a clear refusal, so a fresh read is enough. Other errors leave open
      // whether the save took effect.
      if (isConflict(error)) await load('conflict');
      else if (errorStatus(error) === 403) await load('denied');
      else await findOut(shown.draft, isLatest);
    }
  }

  /** A save has no id to be sent again with: after a lost reply, only what is stored counts. */
  async function findOut(sent: RadarPreference, isLatest: IsCurrent): Promise<void> {
    const data = await read().catch(() => null);
    if (!isLatest()) return;
    if (data && confirmsDraft(data, sent)) return show(data, 'saved');
    isUnconfirmed = true;
    fail();
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    save,
    async refresh() {
      // A reload would begin a new turn and make the running save discard its own answer.
      if (state.getSnapshot().phase === 'saving') return;
      state.publish({ ...nothing, phase: 'loading' });
      await load();
    },
    edit(change: Partial<RadarPreference>) {
      const shown = editable();
      if (!shown) return;
      const draft = { ...shown.draft, ...change };
      drafts?.write(draftKey, draftToStore(shown.data, draft));
      state.patch({ draft, message: null });
    },
    dispose() {
      latest.retire();
      state.clear();
    },
  });
}

export type RadarPreferencesController = ReturnType<typeof createRadarPreferencesController>;
