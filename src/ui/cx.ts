type Part = string | false | null | undefined;

/** Joins class names; what is not there is left out. */
export function cx(...parts: Part[]): string {
  return parts.filter(Boolean).join(' ');
}
