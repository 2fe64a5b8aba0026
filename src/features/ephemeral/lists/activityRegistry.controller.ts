import { codeError } from '#core/data/errors.ts';
import { createListeners } from '#core/data/listeners.ts';

const listNames = ['stories', 'highlights', 'reels'] as const;
export type ActivityListName = (typeof listNames)[number];

export type ActivityPhase =
  'idle' | 'awaiting-native' | 'suspended' | 'proving' | 'proved' | 'accepted' | 'retired';

export interface ActivityReaderLeaf {
  readonly key: ActivityListName;
  /** Changes with every read of the list. */
  revision(): number;
  /** The list shows exactly what it read last. */
  isIdle(): boolean;
  /** No story of the last proof has expired since. */
  validNow(): boolean;
  /** Whether a fresh read gives the same page. */
  prove(check: () => void): Promise<boolean>;
}

/** The revision of each list when the application was left. */
export type ActivitySuspension = ReadonlyMap<ActivityReaderLeaf, number>;

interface RegistryOptions<Identity> {
  identity: Identity;
  isCurrent(): boolean;
  /** Nothing is being sent, drafted or shown over the page. */
  canIdle(): boolean;
  onSuspend(): void;
  onAccepted?(): void;
  onRetired(): void;
}

function holds(test: () => boolean): boolean {
  try {
    return test();
  } catch {
    return false;
  }
}

/**
 * Lets an owner's stories, highlights and Reels stay on screen while the application is away, and
 * shows them again only after each list has proved that the backend still gives the same.
 */
export function createWorkerActivityRegistry<Identity>(options: RegistryOptions<Identity>) {
  const listeners = createListeners<void>('activity registry');
  const leaves = new Map<ActivityListName, ActivityReaderLeaf>();
  let phase: ActivityPhase = 'idle';
  let suspension: ActivitySuspension | null = null;
  let isVetoed = false;

  const isIn = (...phases: ActivityPhase[]) => phases.includes(phase);
  const everyLeaf = (test: (leaf: ActivityReaderLeaf) => boolean) =>
    leaves.size === listNames.length && [...leaves.values()].every(test);
  const areAllIdle = () =>
    !isVetoed &&
    holds(() => options.isCurrent() && options.canIdle() && everyLeaf((leaf) => leaf.isIdle()));
  const areAllValid = () => holds(() => everyLeaf((leaf) => leaf.validNow()));

  function enter(next: ActivityPhase, announce?: () => void): true {
    phase = next;
    announce?.();
    listeners.tell();
    return true;
  }

  function retire(): false {
    suspension = null;
    if (phase !== 'retired') enter('retired', options.onRetired);
    return false;
  }

  const isIntact = (given: ActivitySuspension | null) =>
    given !== null &&
    given === suspension &&
    areAllIdle() &&
    everyLeaf((leaf) => given.get(leaf) === leaf.revision());

  function register(leaf: ActivityReaderLeaf): () => void {
    if (!listNames.includes(leaf.key) || leaves.has(leaf.key)) {
      retire();
      return () => {};
    }
    if (suspension) retire();
    leaves.set(leaf.key, leaf);
    return () => {
      if (leaves.get(leaf.key) === leaf) leaves.delete(leaf.key);
      if (suspension) retire();
    };
  }

  function suspend(): ActivitySuspension | null {
    if (suspension && phase !== 'suspended') retire();
    if (isIn('idle', 'awaiting-native') && areAllIdle()) {
      suspension = new Map([...leaves.values()].map((leaf) => [leaf, leaf.revision()]));
      enter('suspended', options.onSuspend);
    }
    return suspension;
  }

  async function revalidate(given = suspension): Promise<boolean> {
    function check(): void {
      if (!isIntact(given)) throw codeError('ACTIVITY_RESUME_RETIRED');
    }
    if (phase !== 'suspended' || !isIntact(given)) return retire();
    enter('proving');
    try {
      for (const name of listNames) {
        check();
        if (!(await leaves.get(name)!.prove(check))) return retire();
      }
      check();
      return enter('proved');
    } catch {
      return retire();
    }
  }

  return Object.freeze({
    kind: 'worker-activity-ephemeral-only-v1',
    identity: options.identity,
    subscribe: listeners.subscribe,
    getSnapshot: () => phase,
    register,
    /** A viewer or the creator was opened: from now on the view is never kept. */
    vetoViewer(): void {
      isVetoed = true;
      if (suspension) retire();
    },
    canRetain: () => isIn('idle', 'awaiting-native', 'suspended', 'proved') && areAllIdle(),
    documentHidden(): void {
      if (phase === 'idle') enter('awaiting-native', options.onSuspend);
    },
    suspend,
    revalidate,
    accept(given = suspension): boolean {
      if (phase !== 'proved' || !isIntact(given) || !areAllValid()) return retire();
      suspension = null;
      return enter('accepted', options.onAccepted);
    },
    resumed: () =>
      phase === 'accepted' && areAllIdle() && areAllValid() ? enter('idle') : retire(),
    retire: () => void retire(),
    dispose(): void {
      retire();
      leaves.clear();
      listeners.clear();
    },
  });
}
export type ActivityRegistry = ReturnType<typeof createWorkerActivityRegistry<unknown>>;
