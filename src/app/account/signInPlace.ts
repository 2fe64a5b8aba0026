/** The entry of the history at which the form for signing in stood. */
let place: string | null = null;

export function noteSignInPlace(key: string): void {
  place = key;
}

/** Nobody has chosen the page there since: it may be where another account was when it signed out. */
export const isSignInPlace = (key: string): boolean => key === place;
