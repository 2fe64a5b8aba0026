/*
 * Pins down how addresses and aliases are read and written: which spellings name a public profile,
 * which return paths stay inside the application, and what falls back to a default. The refused
 * rows matter as much as the accepted ones, since most differ from a valid address in a single
 * detail.
 */
import { describe, expect, it } from 'vitest';
import { parsePublicAlias, publicAliasLink } from '#core/identity/alias.ts';
import {
  isOwnerProfileQuery,
  isPublicProfileRoute,
  parseProfileRoute,
  profilePath,
  safeReturnPath,
  settingsPath,
} from './paths.ts';

describe('addresses', () => {
  // The refused rows each change one thing: the wrong parameter for the page, an extra parameter,
  // an encoded letter, a doubled slash, a fragment.
  it.each([
    ['/ProfiloLavoratore?workerId=abc', { context_type: 'worker', context_id: 'abc' }],
    ['/ProfiloAzienda?companyId=a-1', { context_type: 'company', context_id: 'a-1' }],
    ['/ProfiloAzienda?workerId=abc', null],
    ['/ProfiloLavoratore?workerId=abc&tab=cv', null],
    ['/ProfiloLavoratore?workerId=a%62c', null],
    ['//ProfiloLavoratore?workerId=abc', null],
    ['/ProfiloLavoratore?workerId=abc#cv', null],
  ])('%s names %o', (address, target) => {
    expect(parseProfileRoute(address)).toEqual(target);
    // Reading and writing must be exact inverses, so an accepted address has to come back
    // unchanged.
    if (target) expect(profilePath(target)).toBe(address);
  });

  it.each([
    ['/@Giulia.R/', ''],
    ['/Profile/giulia', ''],
    ['/AZIENDA/@forno/', ''],
    ['/profilolavoratore', '?alias=giulia'],
  ])('%s%s is a public profile', (pathname, search) => {
    expect(isPublicProfileRoute({ pathname, search })).toBe(true);
  });

  // A company needs the @ before its name, a profile takes one segment only, an empty alias counts
  // as absent, and an alias means nothing on another page.
  it.each([
    ['/azienda/forno', ''],
    ['/profile/giulia/cv', ''],
    ['/ProfiloLavoratore', '?alias='],
    ['/Home', '?alias=giulia'],
  ])('%s%s is not', (pathname, search) => {
    expect(isPublicProfileRoute({ pathname, search })).toBe(false);
  });

  it.each([
    ['/Post?id=1', '/Post?id=1'],
    [' /Home ', '/Home'],
    ['//evil.example', null],
    ['/\\evil.example', null],
    ['https://evil.example', null],
    ['/a\nb', null],
    [7, null],
  ])('returns to %j: %j', (returnTo, path) => {
    expect(safeReturnPath({ returnTo })).toBe(path);
  });

  // An unknown section is dropped while its group stays. "constructor" checks that a name
  // inherited by every object is not taken for a group.
  it.each([
    ['profile', 'radar', '?group=profile&section=radar'],
    ['profile', 'spotify', '?group=profile'],
    ['constructor', 'radar', '?group=notifications'],
  ])('settings %s, %s', (group, section, query) => {
    expect(settingsPath(group, section)).toBe(`/Impostazioni${query}`);
  });

  // Repeating a valid parameter gives two names, which is no longer the owner's address.
  it.each([
    ['', true],
    ['?manage=visibility', true],
    ['?manage=visibility&manage=visibility', false],
    ['?workerId=abc', false],
  ])('%j is the owner’s own page: %s', (search, own) => {
    expect(isOwnerProfileQuery(search)).toBe(own);
  });
});

describe('aliases', () => {
  // The @ is optional and letters are lowered; two letters are too few and 21 too many.
  it.each([
    ['@Xy.Z12', 'xy.z12'],
    ['abc', 'abc'],
    ['ab', null],
    ['@@abc', null],
    ['xy..z12', null],
    ['-xyz', null],
    ['a'.repeat(21), null],
    [undefined, null],
  ])('%s reads as %s', (text, alias) => {
    expect(parsePublicAlias(text)?.alias ?? null).toBe(alias);
    if (alias) expect(publicAliasLink(alias)).toBe(`${location.origin}/@${alias}`);
  });
});
