import { createContext, type CSSProperties, use } from 'react';

/** Addresses of the saved Home's pictures by their names. */
export const PicturesAsLeft = createContext<ReadonlyMap<string, string> | null>(null);

/**
 * What a live picture of the strips shows until it is there, or refused: on a slow line it would flash
 * grey.
 */
export function useLookAsLeft(name: string | undefined): CSSProperties {
  const url = use(PicturesAsLeft)?.get(name ?? '');
  return url ? { background: `center / cover url("${url}")` } : {};
}
