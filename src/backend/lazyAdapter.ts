import { codeError, createBackendError, errorCode } from '#core/data/errors.ts';
import { tellIfStaying } from '#core/page/leaving.ts';

type Subscription = (() => void) & { ready?: Promise<unknown> };
type Members = Record<string, (...args: unknown[]) => unknown>;

/** What can wait for its code: operations that promise an answer, and `subscribe…`. */
type Deferred<K> = K extends `subscribe${string}` ? () => void : Promise<unknown>;
type Lazy<A> = {
  readonly [K in keyof A as A[K] extends (...args: never[]) => Deferred<K> ? K : never]: A[K];
};

/** What each adapter whose code is still to come must bring. */
const promised = new WeakMap<object, string[]>();

/** The first operation that an adapter lacks; one that is still to come is checked on arrival. */
export function missingOperation(
  adapter: object,
  operations: readonly string[],
): string | undefined {
  const later = promised.get(adapter);
  if (!later) return operations.find((name) => typeof (adapter as Members)[name] !== 'function');
  later.push(...operations.filter((name) => !(name in adapter)));
  return undefined;
}

/**
 * An adapter whose code is fetched at its first call, so that the first screen does not wait for
 * that of every feature. A fetch that fails is a backend failure, and the next call tries again.
 * Without an operation that a service was promised, it fails as a whole, at whichever call is first.
 * `here` holds operations that need no fetch, since every screen uses them.
 */
export function lazyAdapter<M, A extends object, H extends object = object>(
  load: () => Promise<M>,
  make: (module: M) => A | Promise<A>,
  here = {} as H,
): Omit<Lazy<A>, keyof H> & H {
  const later: string[] = [];
  let loading: Promise<Members> | null = null;
  const begin = async () => {
    try {
      const members = (await make(await load().catch(tellIfStaying))) as Members;
      const operation = missingOperation(members, later);
      if (operation) throw codeError('ADAPTER_CONTRACT_MISMATCH', { status: 500, operation });
      return members;
    } catch (error) {
      loading = null;
      console.error('adapter not loaded:', error);
      throw errorCode(error) ? error : createBackendError();
    }
  };
  const adapter = () => {
    loading ??= begin();
    return loading;
  };
  const operation = (name: string) =>
    name.startsWith('subscribe')
      ? (...args: unknown[]) => subscribeLater(adapter, name, args)
      : async (...args: unknown[]) => (await adapter())[name]!(...args);
  const lazy = new Proxy(here as Omit<Lazy<A>, keyof H> & H, {
    get(_target, name) {
      if (typeof name !== 'string') return undefined;
      return Object.hasOwn(here, name) ? here[name as keyof H] : operation(name);
    },
  });
  promised.set(lazy, later);
  return lazy;
}

/** Can be left before it was ever joined; what goes wrong until then reaches `onError` as well. */
function subscribeLater(
  adapter: () => Promise<Members>,
  name: string,
  args: unknown[],
): Subscription {
  let left = false;
  let leave: Subscription | undefined;
  const joined = adapter().then((members) => {
    if (left) throw createBackendError(409, 'NOTIFICATION_SUBSCRIPTION_CLOSED');
    leave = members[name]!(...args) as Subscription;
  });
  joined.catch((error: unknown) => {
    const options = args[1] as { onError?: (error: unknown) => void } | undefined;
    if (!left) options?.onError?.(error);
  });
  const ready = joined.then(() => leave?.ready);
  ready.catch(() => {});
  return Object.assign(
    () => {
      left = true;
      leave?.();
    },
    { ready },
  );
}
