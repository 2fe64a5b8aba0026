import { useState } from 'react';

/**
 * What a control knows since the post was read. A newer reading of the post takes its place, but not
 * while a command is on its way: until then the post cannot know better. `outlasts`
 * names what else must stay.
 */
export function useSinceRead<T extends { readonly busy: boolean }>(
  reading: string,
  outlasts = (value: T) => value.busy,
) {
  const [held, setHeld] = useState<{ reading: string; value: T } | null>(null);
  if (held && held.reading !== reading) setHeld(outlasts(held.value) ? { ...held, reading } : null);
  // A command ends with the `reading` of its beginning, which may be gone by then.
  const hold = (value: T | null) =>
    setHeld((last) => value && { reading: last?.reading ?? reading, value });
  return [held?.value ?? null, hold] as const;
}
