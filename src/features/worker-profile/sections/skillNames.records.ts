import { skillKey } from './evidence.records.ts';

/** Whether two words differ by one slip of the fingers: a letter too many, too few, wrong or swapped. */
function isSlip(one: string, other: string): boolean {
  if (one.length > other.length) return isSlip(other, one);
  let at = 0;
  while (at < one.length && one[at] === other[at]) at += 1;
  const [rest, otherRest] = [one.slice(at), other.slice(at)];
  if (one.length < other.length) return rest === otherRest.slice(1);
  const isSwapped = rest[0] === otherRest[1] && rest[1] === otherRest[0];
  return (
    rest.slice(1) === otherRest.slice(1) || (isSwapped && rest.slice(2) === otherRest.slice(2))
  );
}

/** In short words, and in signs and numbers, one letter makes another thing: TIG and MIG, HTML4 and HTML5. */
const isSameWord = (one: string, other: string) =>
  one === other ||
  (/^[a-z]{5,}$/.test(one) &&
    /^[a-z]{5,}$/.test(other) &&
    one[0] === other[0] &&
    isSlip(one, other));

/**
 * Whether the second name is the first one written correctly, not another skill. What others have confirmed
 * of a skill follows it only then.
 */
export function isCorrectedName(name: string, corrected: string): boolean {
  const [words, others] = [name, corrected].map((one) => skillKey(one).split(' '));
  if (words!.join('') === others!.join('')) return true;
  return (
    words!.length === others!.length &&
    words!.every((word, place) => isSameWord(word, others![place]!))
  );
}
