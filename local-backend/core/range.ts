/** First byte and the one after the last; an empty span when the range cannot be met. */
export function rangeOf(header: string, size: number): [number, number] {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header) ?? [];
  if (first) return [Number(first), Math.min(last ? Number(last) + 1 : size, size)];
  return last ? [Math.max(0, size - Number(last)), size] : [0, 0];
}
