import { useState } from 'react';

/**
 * What a control knows since the post was read. A newer reading of the post takes its place, but not
 * while a command is on its way: until then the post cannot know better.
 */
export function useSinceRead<T extends { readonly busy: boolean }>(reading: string) {
  const [held, setHeld] = useState<{ reading: string; value: T } | null>(null);
  const isNewer = held !== null && (held.value.busy || held.reading === reading);
  return [isNewer ? held.value : null, (value: T) => setHeld({ reading, value })] as const;
}
