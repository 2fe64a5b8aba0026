/** As most of the backend counts. Where it counts as people do, `characterCount` takes its place. */
export const unitCount = (text: string): number => text.length;

/** By how many characters a text is too long. The white space around it is never sent. */
export const excessOf = (text: string, longest: number, countOf = unitCount): number =>
  Math.max(0, countOf(text.trim()) - longest);

export const isTooLong = (...text: Parameters<typeof excessOf>): boolean => excessOf(...text) > 0;

/** What was typed as it is sent. Counted with a space at its end, a text that just fits would be refused. */
export const trimmedTexts = <T extends object>(typed: T): T =>
  Object.fromEntries(
    Object.entries(typed).map(([name, value]) => [
      name,
      typeof value === 'string' ? value.trim() : value,
    ]),
  ) as T;
