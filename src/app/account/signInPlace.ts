/** The entry of the history at which somebody signed out, until the next profile is in use. */
let place: string | null = null;

export function noteSignInPlace(key: string | null): void {
  place = key;
}

/** Nobody has chosen the page there since: it may be where another account was when it signed out. */
export const isSignInPlace = (key: string): boolean => key === place;
