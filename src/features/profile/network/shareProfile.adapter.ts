/*
 * Picks the public address of a profile and hands it to the first way of sharing at hand: the
 * native sheet, the browser's own share dialog, or the clipboard. The result tells a copied link
 * from a shared one, so that the caller can announce the copy.
 */
import { codeError } from '#core/data/errors.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import { shareSheet } from '#core/native/share.ts';
import { publicWebOrigin } from '#core/routing/address.ts';
import { profilePath, type ProfileTarget } from '#core/routing/paths.ts';

/** The alias link where it is one of ours; else the profile's own address. */
export function profileShareUrl(target: ProfileTarget, aliasLink?: string | null): string {
  const path = profilePath(target);
  if (!path) throw codeError('INVALID_PROFILE_TARGET');
  const start = `${publicWebOrigin()}/@`;
  // The alias must match to its end: after the "/@" a tail such as "ab" is too short and "abc/d"
  // holds a slash, so both fall back to the profile's path.
  const isOurs =
    aliasLink?.startsWith(start) && /^[a-z0-9._-]{3,20}$/.test(aliasLink.slice(start.length));
  return aliasLink && isOurs ? aliasLink : publicWebOrigin() + path;
}

export async function shareProfile(title: string, url: string): Promise<'shared' | 'copied'> {
  if (isNativePlatform()) {
    const text = 'Profilo professionale su Quillorant';
    await shareSheet.share({ title, text, url, dialogTitle: 'Condividi profilo' });
  } else if (navigator.share) await navigator.share({ title, url });
  else if (navigator.clipboard) {
    await navigator.clipboard.writeText(url);
    return 'copied';
  } else throw codeError('SHARE_UNAVAILABLE');
  return 'shared';
}
