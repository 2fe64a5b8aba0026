import { useState } from 'react';
import type { Hints } from '#core/data/hintSubscription.ts';
import type { ErrorTest } from '#core/data/refusals.ts';
import { useCursorPages } from '#core/hooks/useCursorPages.ts';
import { useHeldCommand } from '#core/hooks/useHeldCommand.ts';
import { useResource } from '#core/hooks/useResource.ts';
import { useReturnTo } from '#core/hooks/useReturnTo.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import type { Cursor } from './radar.records.ts';

interface Options<Page, Choice, Command> {
  /** Who looks at what. A pending command waits for the return to its key. */
  key: string;
  /** What is turned over in pages, if that outlives the key: whoever comes back finds their page. */
  list?: string;
  /** While closed nothing is read, but a pending command stays. */
  open: boolean;
  read(cursor: Cursor, assertCurrent: () => void): Promise<Page>;
  /** Throws when the page does not allow the choice. */
  build(page: Page, choice: Choice): Command;
  send(command: Command): Promise<unknown>;
  isRefusal?: ErrorTest;
  hints?: Hints;
  onConfirmed?(command: Command): void;
}

type Trouble = 'invalid' | 'error' | 'uncertain';

/**
 * Pages of data that rest on a consent, with one command at a time. Nothing stays on screen that the
 * last read did not confirm, and a command counts once the page was read back. One with an id whose
 * outcome is unknown is pending until it was sent again; any other is guarded by its revision.
 */
export function useVerifiedPages<
  Page extends { nextCursor: Cursor },
  Choice,
  Command extends object,
>(options: Options<Page, Choice, Command>) {
  const { key, open, isRefusal, hints } = options;
  const pages = useCursorPages<Cursor>(`${options.list ?? key} ${open}`);
  const start = useReturnTo<HTMLDivElement>();
  const readKey = `${key} ${pages.key}`;
  const [noted, note] = useState<{ readKey: string; trouble: Trouble } | null>(null);
  if (noted && noted.readKey !== readKey) note(null);
  const report = (trouble: Trouble) => note({ readKey, trouble });

  const command = useHeldCommand<Command, void>({
    key,
    keptAs: `radar pages ${key}`,
    isRefusal,
    async send(sent, isCurrent): Promise<void> {
      await options.send(sent);
      // Whoever has left reads the page when they come back.
      if (!isCurrent()) return;
      if (!(await shown.refresh())) throw new Error('The change could not be read back');
    },
    onSettled({ end }, sent) {
      if (end === 'done') return options.onConfirmed?.(sent);
      report(end === 'refused' ? 'error' : 'uncertain');
      if (!('client_request_id' in sent)) command.release();
    },
  });
  const saving: boolean = command.status === 'sending';
  const shown = useResource<Page>({
    key: open ? readKey : null,
    // Hints that come during a command wait for its end.
    active: !saving,
    read: (assertCurrent) => options.read(pages.cursor, assertCurrent),
    isPassing: () => false,
    hints,
  });

  const failure = noted?.trouble === 'invalid' ? undefined : noted?.trouble;
  const data = failure ? null : shown.value;
  const readPhase = shown.status === 'idle' ? 'loading' : shown.status;
  return {
    phase: open ? (failure ?? readPhase) : ('waiting' as const),
    data,
    saving,
    isReading: shown.refreshing,
    isChoiceInvalid: noted?.trouble === 'invalid',
    pendingIntent: command.status === 'unknown',
    page: pages.page,
    /** For what the list begins with. */
    start: start.ref,
    mutate(choice: Choice) {
      if (!data || command.isLocked || tellOffline()) return;
      note(null);
      try {
        void command.give(options.build(data, choice));
      } catch {
        report('invalid');
      }
    },
    recover: () => void command.repeat(),
    refresh() {
      if (saving) return;
      note(null);
      if (failure) pages.restart();
      else pages.refresh(shown);
    },
    turnTo(page: number) {
      if (saving) return;
      start.leave();
      pages.turnTo(page, data?.nextCursor);
    },
  };
}
