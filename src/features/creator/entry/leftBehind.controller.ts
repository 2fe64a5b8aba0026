import { holdNavigation } from '#core/routing/heldNavigation.ts';
import type { EphemeralCreator } from '#features/ephemeral/adapter/creator.controller.ts';
import { holdWindow } from '#ui/forms/useUnsavedGuard.ts';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { closeOffer, showOffer } from '#ui/overlays/waitingOffers.ts';

interface Left<Work> {
  work: Work;
  /** Said on every page until it succeeds. */
  text: string;
  /** Asked before another profile takes over, which could not send it. */
  question: string;
  /** Rejects if it fails again, and says itself that it has succeeded. */
  retry(): Promise<unknown>;
}

interface Waiting<Work> {
  work: Work;
  withdraw(): void;
}

/**
 * What was filmed, could not be sent, and whose author has left the creator: nothing else has it. Another
 * try stays on offer, and whoever closes that offer finds the work when they open the creator again.
 */
export function createLeftBehind<Work>() {
  const waiting = new WeakMap<EphemeralCreator, Set<Waiting<Work>>>();

  function leave(creator: EphemeralCreator, { work, text, question, retry }: Left<Work>): void {
    // Whoever has signed out, or acts as somebody else, could only fail again.
    if (creator.ended.aborted) return toast.error(text);
    const id = crypto.randomUUID();
    const others = waiting.get(creator) ?? new Set();
    waiting.set(creator, others);
    const letWindowGo = holdWindow();
    const letProfileGo = holdNavigation((proceed, path) => {
      if (path !== undefined) return false;
      const risk = { title: question, text: 'Con un altro profilo non si può più inviare.' };
      const answers = { confirm: 'Cambia profilo', cancel: 'Resta', tone: 'red' } as const;
      void confirm({ ...risk, ...answers }).then((yes) => yes && proceed());
      return true;
    });
    const mine = { work, withdraw };
    function withdraw(): void {
      others.delete(mine);
      creator.ended.removeEventListener('abort', withdraw);
      letWindowGo();
      letProfileGo();
      closeOffer(id);
    }
    creator.ended.addEventListener('abort', withdraw);

    function offer(): void {
      others.add(mine);
      showOffer(id, { text, onRetry: tryAgain });
    }
    /** Out of the creator's reach meanwhile, which would send it a second time. */
    function tryAgain(): void {
      others.delete(mine);
      showOffer(id, { text, onRetry: null });
      retry().then(withdraw, () => creator.ended.aborted || offer());
    }
    offer();
  }

  const find = (creator: EphemeralCreator, fits: (work: Work) => boolean) =>
    [...(waiting.get(creator) ?? [])].findLast(({ work }) => fits(work));

  return Object.freeze({
    leave,
    latest: (creator: EphemeralCreator) => find(creator, () => true)?.work,
    /** The last one that fits goes on in the creator, which holds the page by itself from then on. */
    takeUp(creator: EphemeralCreator, fits: (work: Work) => boolean = () => true) {
      const found = find(creator, fits);
      found?.withdraw();
      return found?.work;
    },
  });
}
