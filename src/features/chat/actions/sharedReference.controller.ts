/*
 * Lets several readers share one read in flight, and tells when reading makes sense at all.
 * `readSharedReference` keeps flights per service and key, and each flight knows its consumers:
 * the read goes on while one of them still wants it, though each caller gets the value only if it
 * is itself still current. `createForegroundReadGate` is independent of this and reports through
 * its callback.
 */
import { assertWhile, type IsCurrent } from '#core/data/currency.ts';
import { isPageSeen, onWindowEvent } from '#core/page/windowEvents.ts';

interface Flight {
  consumers: Set<IsCurrent>;
  result: Promise<unknown>;
}

/**
 * Keyed weakly by service, so the flights of a discarded service can be collected, and equal keys
 * of two services never meet.
 */
const flightsOf = new WeakMap<object, Map<string, Flight>>();
const retired = 'CHAT_REFERENCE_RETIRED';

/** Cards that show the same thing share the read that is on its way. Nothing is cached. */
export async function readSharedReference<T>(
  service: object,
  key: string,
  isCurrent: IsCurrent,
  read: (assertCurrent: () => void) => Promise<T>,
): Promise<T> {
  const assertMine = assertWhile(isCurrent, retired);
  assertMine();
  const flights = flightsOf.get(service) ?? new Map<string, Flight>();
  flightsOf.set(service, flights);
  const isWanted = ({ consumers }: Pick<Flight, 'consumers'>) =>
    [...consumers].some((wants) => wants());

  let flight = flights.get(key);
  // A flight that nobody wants any more is not joined: its read may fail as retired at its next
  // check, and a new consumer would inherit that failure.
  if (!flight || !isWanted(flight)) {
    const consumers = new Set<IsCurrent>();
    const assertWanted = assertWhile(() => isWanted({ consumers }), retired);
    // The first check must wait for a later microtask, because the caller joins `consumers` only
    // below. Run at once, it would find an empty set and retire every read. At the end the set is
    // compared because an abandoned flight may finish after its successor took the key, and must
    // not remove it.
    const result = Promise.resolve()
      .then(assertWanted)
      .then(() => read(assertWanted))
      .finally(() => flights.get(key)?.consumers === consumers && flights.delete(key));
    flight = { consumers, result };
    flights.set(key, flight);
  }
  flight.consumers.add(isCurrent);
  const value = await flight.result;
  // The flight may have succeeded for the others while this caller went away, so each one checks
  // again for itself.
  assertMine();
  return value as T;
}

/** Tells when the page gets or loses the person's attention: focus, visibility, a paused session. */
export function createForegroundReadGate(onChange: (canRead: boolean) => void) {
  const listening = new AbortController();
  const { signal } = listening;
  let isAppActive = true;
  let isBlurred = false;
  const canRead = () =>
    isAppActive &&
    !isBlurred &&
    isPageSeen() &&
    !document.body.hasAttribute('data-native-session-obscured');
  function update(blurred = isBlurred): void {
    isBlurred = blurred;
    onChange(canRead());
  }

  window.addEventListener('blur', () => update(true), { signal });
  window.addEventListener('focus', () => update(false), { signal });
  // Becoming visible clears an earlier blur, as a focus event need not follow. Becoming hidden
  // leaves the blur as it was.
  document.addEventListener('visibilitychange', () => update(isBlurred && document.hidden), {
    signal,
  });
  // An event without `isActive` counts as active. As with visibility, coming back clears the blur.
  const stopNative = onWindowEvent('vesk:native-app-state-change', ({ isActive }) => {
    isAppActive = isActive !== false;
    update(isBlurred && !isAppActive);
  });
  const shield = new MutationObserver(() => update());
  shield.observe(document.body, {
    attributeFilter: ['data-native-session-paused', 'data-native-session-obscured'],
  });
  // Reports the state at the start, so `onChange` runs once before this function returns.
  update();

  return {
    // Uses no `this`, since `useForegroundReads` passes it on detached as the cleanup of its
    // effect.
    stop() {
      listening.abort();
      stopNative();
      shield.disconnect();
    },
  };
}
