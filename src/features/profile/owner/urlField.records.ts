/** An address in its standard form; anything else stays as somebody wrote it. */
export function normalizeUrlField(value: unknown): unknown {
  return typeof value === 'string' ? (URL.parse(value.trim())?.href ?? value) : value;
}
