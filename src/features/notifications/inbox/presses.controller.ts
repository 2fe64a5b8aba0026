import type { IsCurrent } from '#core/data/currency.ts';
import type { Outcome } from '#core/data/heldCommand.ts';
import type { NotificationInbox } from '#core/routing/notificationLinks.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { type InboxChange, isSettledBy } from './inbox.records.ts';

interface PressesOptions {
  /** False in the background: what waits then goes out on the return. */
  canAct: IsCurrent;
  /** An earlier press may have taken away what this one is about. */
  isDue(change: InboxChange): boolean;
  send(change: InboxChange): Promise<Outcome<unknown>>;
  onChange(): void;
}

interface Press {
  change: InboxChange;
  key: string;
  confirmed: PromiseWithResolvers<boolean>;
}

const nothing: ReadonlySet<string> = new Set();

/** The backend takes one change at a time, people press faster: each press waits for its turn. */
export function createPresses({ canAct, isDue, send, onChange }: PressesOptions) {
  let queue: readonly Press[] = [];
  let pressed: ReadonlySet<string> = nothing;
  let failed: readonly InboxChange[] = [];
  let isSending = false;

  function hold(presses: readonly Press[]): void {
    queue = presses;
    const ids = queue.flatMap(({ change }) =>
      'ids' in change ? change.ids : change.notification_id,
    );
    pressed = queue.length > 0 ? new Set([...pressed, ...ids]) : nothing;
    onChange();
  }

  function dropAll(): void {
    for (const { confirmed } of queue) confirmed.resolve(false);
    hold([]);
  }

  async function sendAll(): Promise<void> {
    if (isSending) return;
    isSending = true;
    while (queue.length > 0 && canAct()) {
      const press = queue[0]!;
      if (tellOffline()) {
        dropAll();
        break;
      }
      const end = isDue(press.change) ? (await send(press.change)).end : 'dropped';
      // What the network took away is told as such, and is no complaint once that is back.
      if (end === 'refused' && !tellOffline()) failed = [...failed, press.change];
      press.confirmed.resolve(end === 'done');
      hold(queue.filter((one) => one !== press));
    }
    isSending = false;
  }

  return {
    /** True when it was confirmed. Pressed twice, it is sent once. */
    async add(change: InboxChange): Promise<boolean> {
      if (!canAct()) return false;
      const key = JSON.stringify(change);
      const same = queue.find((press) => press.key === key);
      if (same) return same.confirmed.promise;
      if (queue.length === 0) failed = [];
      const confirmed = Promise.withResolvers<boolean>();
      hold([...queue, { change, key, confirmed }]);
      void sendAll();
      return confirmed.promise;
    },
    resume: () => void sendAll(),
    dropAll,
    /** What was pressed since the last moment at which nothing waited. */
    pressed: () => pressed,
    /** Told when all have ended, so that nothing moves under the next press. */
    hasFailed: () => queue.length === 0 && failed.length > 0,
    /** A refusal stays on screen while others are confirmed; it goes once the list shows what was asked. */
    compare(inbox: NotificationInbox): void {
      failed = failed.filter((change) => !isSettledBy(inbox, change));
    },
    forgetFailures(): void {
      failed = [];
      onChange();
    },
  };
}
