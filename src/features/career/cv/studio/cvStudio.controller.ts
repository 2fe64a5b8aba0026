import type { IsCurrent } from '#core/data/currency.ts';
import { codeError } from '#core/data/errors.ts';
import { createHeldCommand, type Outcome } from '#core/data/heldCommand.ts';
import { isAccessLost, isConflict } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { toast } from '#ui/overlays/toast.tsx';
import {
  type CvDocument,
  type CvFields,
  maxCvBytes,
  type WorkerCvService,
} from './cvDocument.records.ts';

export interface CvStudioSnapshot {
  phase: 'idle' | 'loading' | 'ready' | 'error';
  /** Active and archived ones together. */
  items: readonly CvDocument[];
  busy: boolean;
  error: string;
  /** The last attempt to read the list failed: it is missing, or may be old. */
  isBehind: boolean;
  /** A save or a change may have been carried out, and is held to be sent again. */
  uncertain: boolean;
}

export interface CvSaveArtifact {
  file: Blob;
  fields: CvFields;
  /** Gives the person the file, once it is stored. */
  handOut(isLive: IsCurrent): Promise<void>;
}

interface Options {
  accountId: string;
  workerId: string;
  service: WorkerCvService;
  openUrl(url: string, title: string, isLive: IsCurrent): Promise<void>;
}

const operations = {
  archive: 'archiveCvDocument',
  restore: 'restoreCvDocument',
  delete: 'deleteCvDocument',
} as const;
const wantedStatus = { archive: 'archived', restore: 'active', delete: undefined };
export type CvAction = 'open' | keyof typeof operations;

/** What a save leaves among the versions, whose reply may be lost. */
interface Upload extends CvSaveArtifact {
  request_id: string;
  /** The versions before it; null where nobody had read them. */
  before: readonly string[] | null;
}

interface Change {
  action: keyof typeof operations;
  id: string;
  expected_version: string;
}

export const unconfirmed =
  'Operazione non confermata. Riprova la stessa richiesta o aggiorna le versioni.';

const unreadText = () =>
  navigator.onLine
    ? 'Versioni non caricate. Riprova.'
    : 'Sei offline. Le versioni arrivano quando torni online.';

function messageOf(error: unknown, isRead: boolean): string {
  if (isAccessLost(error)) return 'Accedi di nuovo per continuare.';
  if (isRead) return unreadText();
  return isConflict(error) ? 'La versione è cambiata. Aggiorna l’elenco e riprova.' : unconfirmed;
}

/** A worker's stored CVs. One operation runs at a time; each tells whether it succeeded. */
export function createCvStudioController({ accountId, workerId, service, openUrl }: Options) {
  const target = { context_type: 'worker', context_id: workerId } as const;
  const guard = { expectedAccountId: accountId };
  const state = createSnapshot<CvStudioSnapshot>({
    phase: 'idle',
    items: [],
    busy: false,
    error: '',
    isBehind: false,
    uncertain: false,
  });
  let isDisposed = false;
  const isLive = () => !isDisposed;
  const list = () => service.listCvDocuments({ ...target, include_archived: true }, guard);

  const saving = createHeldCommand({
    // The studio can be closed meanwhile. Whoever opens it again finds the save as it was.
    keptAs: `cv ${accountId} ${workerId}`,
    hasFile: () => true,
    send: ({ file, fields, request_id }: Upload) =>
      service.saveCvDocument({ ...target, ...fields, file, request_id }, guard),
    onSettled({ end }) {
      if (end === 'done' && !state.getSnapshot().busy) void refresh();
    },
  });
  saving.subscribe(showDoubt);
  const changing = createHeldCommand({
    async send({ action, ...version }: Change) {
      await service[operations[action]]({ ...target, ...version }, guard);
      return list();
    },
  });

  function showDoubt(): void {
    state.patch({ uncertain: Boolean(saving.held ?? changing.held) });
  }

  /** An operation that gives false was given up. */
  async function run(operation: () => Promise<boolean | void>): Promise<boolean> {
    if (isDisposed || state.getSnapshot().busy) return false;
    state.patch({ busy: true, error: '' });
    try {
      return (await operation()) !== false && isLive();
    } catch (error) {
      const { phase, items, isBehind } = state.getSnapshot();
      const kept = isAccessLost(error) ? [] : items;
      const isRead = phase === 'loading';
      // What was read before stays, unless the reader may no longer see it.
      const hasNoList = isAccessLost(error) || (isRead && kept.length === 0);
      state.patch({
        error: messageOf(error, isRead),
        items: kept,
        isBehind: isBehind || isRead,
        phase: hasNoList ? 'error' : isRead ? 'ready' : phase,
      });
      return false;
    } finally {
      state.patch({ busy: false });
      showDoubt();
    }
  }

  const showItems = (items: readonly CvDocument[]) =>
    state.patch({ phase: 'ready', items, isBehind: false });

  const doubtedSave = () => (saving.getSnapshot().status === 'unknown' ? saving.held : null);

  /** The list was read after the save had ended without an answer: it says whether that arrived. */
  function settleSave({ fields, before }: Upload, items: readonly CvDocument[]): void {
    const like = items.filter(
      ({ id, title, template }) =>
        title === fields.title && template === fields.template && !before?.includes(id),
    );
    if (like.length === 0) {
      saving.settle({ end: 'refused', error: codeError('CV_NOT_SAVED') });
      state.patch({ error: 'Il CV non è stato salvato. Puoi riprovare.' });
    } else if (before) {
      saving.settle({ end: 'done', reply: like[0]! });
      toast.success('Il CV è salvato. Lo trovi tra le versioni.');
    }
  }

  function showList(outcome: Outcome<CvDocument[]>): void {
    if ('error' in outcome) throw outcome.error;
    if (outcome.end === 'done') showItems(outcome.reply);
  }

  /** Its first attempt may itself have changed the version: then the list shows what it wanted. */
  async function repeatChange({ action, id }: Change): Promise<Outcome<CvDocument[]>> {
    const outcome = await changing.repeat();
    if (outcome.end !== 'refused' || !isConflict(outcome.error)) return outcome;
    const reply = await withWriteTimeout(list);
    const status = reply.find((one) => one.id === id)?.status;
    return status === wantedStatus[action] ? { end: 'done', reply } : outcome;
  }

  function mayPerform(action: CvAction, { id, version, operation_state }: CvDocument): boolean {
    const { held } = changing;
    return (
      !saving.held &&
      state.getSnapshot().items.some((one) => one.id === id && one.version === version) &&
      (!held || (held.action === action && held.id === id && held.expected_version === version)) &&
      (action === 'delete' || operation_state === 'ready')
    );
  }

  const refresh = () =>
    run(async () => {
      state.patch({ phase: 'loading' });
      let doubted: Upload | null;
      let items: readonly CvDocument[];
      do {
        doubted = doubtedSave();
        items = await withWriteTimeout(list);
      } while (isLive() && doubted !== doubtedSave());
      if (!isLive()) return false;
      showItems(items);
      // The list says what became of what is uncertain.
      changing.release();
      if (doubted) settleSave(doubted, items);
      return true;
    });

  /** It is stored: neither its list nor the phone's viewer can make that undone. */
  async function showSaved(item: CvDocument, { handOut }: CvSaveArtifact): Promise<void> {
    showItems(await withWriteTimeout(list).catch(() => [item, ...state.getSnapshot().items]));
    if (!isLive()) return;
    await handOut(isLive).catch(() => {
      state.patch({ error: 'Il CV è salvato, ma non si è aperto. Lo trovi tra le versioni.' });
    });
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    isCurrent: isLive,
    /** What it was asked to store. */
    uncertainSave: (): CvFields | null => saving.held?.fields ?? null,
    mayPerform,
    refresh,
    perform: async (action: CvAction, item: CvDocument) =>
      mayPerform(action, item) &&
      !tellOffline() &&
      run(async () => {
        const { id, version: expected_version } = item;
        if (action !== 'open') {
          const change = { action, id, expected_version };
          return showList(await (changing.held ? repeatChange(change) : changing.give(change)));
        }
        const url = await withWriteTimeout(() =>
          service.getCvDocumentUrl({ ...target, id }, guard),
        );
        if (isLive()) await openUrl(url, item.title, isLive);
      }),
    /** An uncertain save is sent again as it is, without `render`, which may give it up by null. */
    save: async (render: () => Promise<CvSaveArtifact | null>) =>
      !changing.held &&
      !tellOffline() &&
      run(async () => {
        const { held } = saving;
        const artifact = held ?? (await render());
        if (isDisposed || !artifact) return false;
        const { size, type } = artifact.file;
        if (type !== 'application/pdf' || size < 5 || size > maxCvBytes) {
          throw codeError('INVALID_CV_FILE');
        }
        const { phase, items, isBehind } = state.getSnapshot();
        const before = phase === 'ready' && !isBehind ? items.map(({ id }) => id) : null;
        const outcome = held
          ? await saving.repeat()
          : await saving.give({ ...artifact, before, request_id: crypto.randomUUID() });
        if ('error' in outcome) throw outcome.error;
        if (outcome.end === 'dropped') return false;
        await showSaved(outcome.reply, artifact);
        return true;
      }),
    clearError: () => state.patch({ error: '' }),
    dispose() {
      isDisposed = true;
      saving.dispose();
      changing.dispose();
      state.clear();
    },
  });
}

export type CvStudioController = ReturnType<typeof createCvStudioController>;
