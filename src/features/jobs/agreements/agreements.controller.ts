/*
 * Holds the state behind the agreements page and orders its reads and writes. `reconcile`
 * subscribes to changes and starts the first read; after that, commands, hints and notices lead to
 * `readPage`, `follow` or a read of one agreement, which share `readInto` and one `reads`
 * sequence. Writes pass through `give` into a held command, and until that settles `uncertain`
 * keeps new reads and writes from starting. `pendingReload` remembers that the page is out of date
 * until a read can run. `admit` guards what is taken into the state against data of archived
 * agreements coming back.
 */
import { assertWhile, createLatest, type IsCurrent } from '#core/data/currency.ts';
import { codeError } from '#core/data/errors.ts';
import { atFirstPage, type Cursors, turnedTo } from '#core/data/cursorPages.ts';
import { createHeldCommand, type Outcome } from '#core/data/heldCommand.ts';
import { createHintSubscription, type Hints } from '#core/data/hintSubscription.ts';
import { isDefinitiveError } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import type { ScopeBinding, ScopeRef } from '#core/identity/scope.ts';
import { isSameContext } from '#core/routing/paths.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { watchOwnJobChanges } from '../announcement/ownJobChanges.controller.ts';
import {
  type AgreementAction,
  type AgreementCandidate,
  type AgreementItem,
  type AgreementPage,
  agreementPageSize,
  type AgreementsMode,
  isArchived,
  isCandidate,
} from './agreement.records.ts';
import type {
  AgreementAttempt,
  AgreementChange,
  AgreementCreation,
  AgreementDetail,
  PaymentDeclaration,
} from './agreementCalls.records.ts';
import type { AgreementService } from './agreementService.adapter.ts';

export interface AgreementsSnapshot {
  phase: 'loading' | 'ready' | 'error';
  mode: AgreementsMode;
  cursors: Cursors<AgreementPage['next_cursor']>;
  items: readonly AgreementItem[];
  /** The last page that was read; it stays while the next one loads. */
  data: AgreementPage | null;
  selected: AgreementDetail | null;
  /** What others have made of the selected one since it was read. */
  news: AgreementDetail | null;
  detailLoading: boolean;
  busy: boolean;
  /** A write is on its way or may have arrived: nothing else starts until it is settled. */
  uncertain: boolean;
  error: string | null;
  /** After a refusal nothing that was read before may be shown, not even from the device. */
  isRefused: boolean;
  /**
   * Set by `admit` as soon as a receipt is seen, and not reset by later reads.
   */
  redactedObserved: boolean;
}

interface Options extends ScopeBinding<ScopeRef> {
  service: AgreementService;
  hints?: Hints;
  isInteractive?: IsCurrent;
}

const closed = { selected: null, news: null };
/**
 * Includes `closed`, so clearing the list also closes the open agreement and drops its news.
 */
const emptied = { ...closed, items: [], data: null, detailLoading: false };
const firstPage = { mode: 'list', cursors: atFirstPage } as const;
const settled = { busy: false, uncertain: false };
const notAvailable = 'Accordi non disponibili. Riprova con il profilo attivo.';
const changedData =
  'Operazione non eseguita o dati cambiati. Rileggi gli accordi prima di proseguire.';

export function createAgreementsController(options: Options) {
  const { service, scope, isInteractive = () => true } = options;
  const acting = actingOf(options);
  const state = createSnapshot<AgreementsSnapshot>({
    ...emptied,
    ...firstPage,
    ...settled,
    phase: 'loading',
    error: null,
    isRefused: false,
    redactedObserved: false,
  });
  // Called afresh after an await, since the state may have changed in the meantime.
  const now = state.getSnapshot;
  // Ids whose receipt was seen, kept beyond page changes and failures because a late copy can come
  // at any later read.
  const archived = new Set<string>();
  let isRetired = false;
  // Starts as true, so the first `reconcile` reads the page.
  let pendingReload = true;
  let leaveNotices: (() => void)[] | undefined;

  const isLive = () => !isRetired && scope.isReady;
  // Reads and new writes need this. A repeat of an uncertain write cannot use it, as `uncertain`
  // is true just then.
  const isFree = () => isLive() && isInteractive() && !now().uncertain;
  const reads = createLatest(isLive);
  function fail(error: string): void {
    // Whoever comes back, perhaps by a notice about another agreement, finds the list again.
    pendingReload = true;
    // Answers still under way must not fill the state again once it has been cleared.
    reads.retire();
    state.patch({ ...emptied, ...settled, phase: 'error', error, isRefused: true });
  }

  /** Once its receipt was seen, a late copy must not bring an erased person's data back. */
  function admit<Item extends AgreementItem>(item: Item): Item {
    // The receipt replaces the copies in the list and in the open sheet at once, without waiting
    // for the caller's own patch.
    if (isArchived(item)) {
      archived.add(item.id);
      const { items, selected } = now();
      state.patch({
        redactedObserved: true,
        items: items.map((one) => (one.id === item.id ? item : one)),
        selected: selected?.id === item.id ? item : selected,
      });
    } else if (archived.has(item.id)) {
      // Thrown while `readInto` or the write handles the reply, so the late copy is dealt with as
      // a failure and does not reach the state.
      throw codeError('ARCHIVED_AGREEMENT_CANNOT_RESTORE_ORIGINAL');
    }
    return item;
  }

  // Runs one read and patches in what `show` makes of the reply. A superseded read ends silently,
  // in success as in failure. A definitive error clears everything through `fail`, while another
  // error keeps what is on screen and is reported only if somebody asked for the read.
  async function readInto<Reply>(
    read: (guard: { assertCurrent(): void }) => Promise<Reply>,
    show: (reply: Reply) => Partial<AgreementsSnapshot>,
    failure: string,
    isAskedFor = true,
  ): Promise<void> {
    const isCurrent = reads.begin();
    const assertCurrent = assertWhile(isCurrent, 'AGREEMENT_READ_RETIRED');
    try {
      const reply = await withWriteTimeout(() => read({ assertCurrent }));
      if (!isCurrent()) return;
      state.patch(show(reply));
      // Something may have come due while this read was running; it is caught up with now.
      readIfDue();
    } catch (reason) {
      if (!isCurrent()) return;
      if (isDefinitiveError(reason)) return fail(failure);
      // `follow` ends here without a message. It has not cleared `pendingReload`, so the next
      // occasion tries again.
      if (!isAskedFor) return;
      // What is on screen stays. A page that was not read is due; an agreement can be opened again.
      const isPage = now().phase === 'loading';
      pendingReload ||= isPage;
      state.patch({ phase: isPage ? 'error' : 'ready', detailLoading: false, error: failure });
    }
  }

  function askForPage() {
    // The last cursor leads to the current page; without one, null asks for the first.
    const { mode: action, cursors } = now();
    return { ...acting, action, cursor: cursors.at(-1) ?? null, limit: agreementPageSize };
  }
  const askFor = (agreement_id: string) => ({ ...acting, action: 'get', agreement_id }) as const;

  async function readPage(change: Partial<AgreementsSnapshot> = {}): Promise<void> {
    if (!isFree()) return;
    // Cleared before the read, not after: a hint that arrives meanwhile sets it again, and
    // `readInto` then catches up.
    pendingReload = false;
    // The change is patched first because `askForPage` takes mode and cursors from the state.
    // `detailLoading` is reset as this read supersedes an agreement that was being opened.
    state.patch({
      ...{ phase: 'loading', error: null, isRefused: false, detailLoading: false },
      ...change,
    });
    await readInto(
      (guard) => service.manageAgreements(askForPage(), guard),
      (data) => ({ phase: 'ready', data, items: data.items.map(admit) }),
      notAvailable,
    );
  }

  // Drops rows and the open sheet at once, so nothing of the old page is shown under the new mode
  // or page number. A plain `readPage` keeps both.
  const leavePage = (change: Partial<AgreementsSnapshot>) =>
    readPage({ ...closed, items: [], ...change });

  // Decides what a background read may do to the open sheet. With revision 4 open, another 4
  // replaces it quietly, a 5 is offered as news so that the terms do not change under the reader,
  // and a 3 is ignored. If the sheet was closed meanwhile, the ids differ and nothing changes.
  function heardOf(latest: AgreementDetail): Partial<AgreementsSnapshot> {
    const { selected } = now();
    if (selected?.id !== latest.id || latest.revision < selected.revision) return {};
    return latest.revision === selected.revision
      ? { selected: latest, news: null }
      : { news: latest };
  }

  /** Beneath whoever reads or types. It stays due until it has succeeded. */
  async function follow(): Promise<void> {
    const { selected } = now();
    await readInto(
      (guard) =>
        Promise.all([
          service.manageAgreements(askForPage(), guard),
          selected && service.manageAgreements(askFor(selected.id), guard),
        ]),
      ([data, latest]) => {
        // A write may have started during this read. Its result is then dropped and
        // `pendingReload` stays true.
        if (!isFree()) return {};
        pendingReload = false;
        const items = data.items.map(admit);
        // `admit` runs before `heardOf`, so a receipt has already taken the open agreement's place
        // when revisions are compared.
        return { data, items, ...(latest && heardOf(admit(latest))) };
      },
      notAvailable,
      false,
    );
  }

  /** Only while the page is seen; an agreement that is being opened comes first. */
  function readIfDue(): void {
    if (!pendingReload || now().detailLoading || !isFree()) return;
    // A page that is ready is renewed beneath the reader; in another phase there is nothing to
    // preserve and it is loaded openly.
    void (now().phase === 'ready' ? follow() : readPage());
  }

  function reload(): void {
    pendingReload = true;
    readIfDue();
  }

  /** The reason of a failure stays until somebody asks again or comes back. */
  const hints = createHintSubscription(options.hints, () => {
    pendingReload = true;
    if (now().phase === 'ready') readIfDue();
  });

  const write = createHeldCommand<AgreementAttempt, AgreementDetail>({
    isCurrent: isLive,
    async send(attempt, isCurrent) {
      // `uncertain` is set before the call goes out, which also makes the controller ignore the
      // service's notice of its own write.
      state.patch({ busy: true, uncertain: true, error: null });
      const assertCurrent = assertWhile(isCurrent, 'AGREEMENT_ATTEMPT_RETIRED');
      return admit(await service.manageAgreements(attempt as AgreementAttempt, { assertCurrent }));
    },
    onSettled(outcome: Outcome<AgreementDetail>) {
      if (outcome.end === 'done') {
        const selected = outcome.reply;
        // Back to the first page of the list, because the write may have changed what belongs on
        // it. The reply becomes the open agreement, and the reload leaves it open.
        state.patch({ ...emptied, ...firstPage, ...settled, phase: 'loading', selected });
        reload();
      } else if (outcome.end === 'refused') {
        fail(changedData);
      } else {
        const error =
          'Esito da verificare. Usa Verifica lo stesso invio: i dati e il codice restano gli stessi.';
        // `uncertain` is left true on purpose: `isFree` stays false until a repeat settles the
        // write as done or refused.
        state.patch({ busy: false, error });
      }
    },
  });

  async function give(command: AgreementChange): Promise<void> {
    // `tellOffline` comes last, so it is asked only about a command that could otherwise be sent.
    if (!isFree() || now().phase !== 'ready' || tellOffline()) return;
    // The clone keeps later changes to the caller's object out of the attempt. The id is made here
    // rather than in `send`, so sending the held attempt again does not give it a new one.
    await write.give({ ...acting, ...structuredClone(command), mutation_id: crypto.randomUUID() });
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    /** Makes the first read, and for whoever comes back one of what has happened meanwhile. */
    reconcile() {
      hints.join();
      // `??=` keeps repeated calls from subscribing twice.
      leaveNotices ??= [
        service.subscribe((party) => {
          // A notice during an unsettled write is skipped; settling as done reloads, and a refusal
          // leaves the reload due.
          if (isSameContext(party, acting) && !now().uncertain) reload();
        }),
        // An application that was just accepted belongs among those to choose from.
        watchOwnJobChanges(() => now().mode === 'eligible' && reload()),
      ];
      // Coming back to a page that was ready makes it due again; it then goes through `follow` and
      // stays visible.
      pendingReload ||= now().phase === 'ready';
      readIfDue();
    },
    refresh: () => readPage(),
    // Cursors are reset with the mode, since a cursor belongs to the listing that issued it.
    changeMode: (mode: AgreementsMode) => leavePage({ mode, cursors: atFirstPage }),
    async turnTo(page: number) {
      const { phase, data } = now();
      // The next cursor is handed over only in the `ready` phase, because `data` still belongs to
      // the previous page while another loads. Without a result from `turnedTo` nothing happens.
      const cursors = turnedTo(now().cursors, page, phase === 'ready' ? data?.next_cursor : null);
      if (cursors) await leavePage({ cursors });
    },
    async choose(agreement_id: string | null) {
      if (!isFree()) return;
      if (!agreement_id) return state.patch(closed);
      // Opening shares the read sequence with the page, so it waits for a ready page instead of
      // cutting its load short.
      if (now().phase !== 'ready') return;
      state.patch({ ...closed, detailLoading: true, error: null });
      await readInto(
        (guard) => service.manageAgreements(askFor(agreement_id), guard),
        (agreement) => ({ selected: admit(agreement), detailLoading: false }),
        'Impossibile verificare questo accordo.',
      );
    },
    // Swaps in the newer version that was already read and checked, so no request is needed.
    showNews() {
      const { news: selected } = now();
      if (selected) state.patch({ selected, news: null });
    },
    /** The accepted application of an agreement that has to be drafted again. */
    async findCandidate(application_id: string): Promise<AgreementCandidate | null> {
      if (!isFree() || now().phase !== 'ready') return null;
      // The old error must go first, because the error is what tells failure from success at the
      // end.
      state.patch({ detailLoading: true, error: null });
      let candidate: AgreementCandidate | undefined;
      const asked = { ...acting, action: 'eligible', limit: agreementPageSize } as const;
      // The search counts as one read, so a single timeout spans its pages. It stops at the first
      // match or when no cursor is left: a candidate on the second page takes two calls. Mode and
      // items are not touched, so the list on screen stays.
      await readInto(
        async (guard) => {
          let cursor: AgreementPage['next_cursor'] = null;
          do {
            const page: AgreementPage = await service.manageAgreements({ ...asked, cursor }, guard);
            candidate = page.items.filter(isCandidate).find(({ id }) => id === application_id);
            cursor = page.next_cursor;
          } while (!candidate && cursor);
        },
        () => ({ detailLoading: false, error: candidate ? null : changedData }),
        notAvailable,
      );
      return now().error ? null : (candidate ?? null);
    },
    create: (creation: AgreementCreation) => give({ ...creation, action: 'create' }),
    /** Takes a step that the open agreement offers. */
    async send(action: AgreementAction, payment?: PaymentDeclaration) {
      const { selected } = now();
      if (!selected?.actions.includes(action)) return;
      // The revision is that of the agreement on screen, not of any news, so the step refers to
      // the terms the user has seen.
      const { id: agreement_id, revision: expected_revision } = selected;
      // `payment` is spread first, so it cannot override the action, the id or the revision.
      await give({ ...payment, action, agreement_id, expected_revision });
    },
    async retry() {
      if (isInteractive()) await write.repeat();
    },
    canPark: isLive,
    dispose() {
      // Set before the rest, so `isLive` is already false for answers that arrive during or after
      // the teardown.
      isRetired = true;
      for (const leave of leaveNotices ?? []) leave();
      hints.leave();
      write.dispose();
      state.clear();
    },
  });
}

export type AgreementsController = ReturnType<typeof createAgreementsController>;
