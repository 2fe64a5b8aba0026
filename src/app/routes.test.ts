/*
 * Pins which screen an address leads to for a given person and context. Each row builds a reduced
 * shell, passes it to findRoute and compares a short text for the result. The rows matter most
 * where one path has several entries, since they fix which of them applies.
 */
import { describe, expect, it } from 'vitest';
import { parseProfileRoute } from '#core/routing/paths.ts';
import { emptyActiveContext } from '#core/identity/scope.ts';
import { findRoute } from './shell/findRoute.ts';
import type { Shell } from './shell/useShell.ts';

/**
 * Empty objects will do, as these tests look at which route is chosen and do not render it.
 */
const allServices = { agreementService: {}, premiumService: {}, marketService: {} };

/** Giulia is the worker `g1`; in a company context she acts for `c1`. */
function shellAt(address: string, { as = 'worker', ...change }: Situation = {}): Shell {
  // The base only lets a relative address be parsed; just the path, search and hash are used.
  const { pathname, search, hash } = new URL(address, 'https://quillorant.test');
  // A 'viewer' is a company context with a lesser role, so it differs from 'company' in the role
  // alone.
  const role = as === 'viewer' ? 'viewer' : 'owner';
  const type = as === 'worker' ? 'worker' : 'company';
  const scope = { ...emptyActiveContext('giulia'), isReady: true, context_type: type, role };
  // Only a part of a shell is built, hence the cast at the end. A route condition that reads
  // another field needs it added here.
  return {
    location: { pathname, search, hash, key: 'k', state: null },
    scope: { ...scope, context_id: type === 'worker' ? 'g1' : 'c1' },
    user: { id: 'giulia', role: change.admin ? 'admin' : 'user' },
    services: change.bare ? {} : allServices,
    ownedWorkerId: 'g1',
    ephemeralEnabled: change.stories ?? true,
    chat: {
      profileTarget: parseProfileRoute(pathname + search),
      profileBlocked: change.blocked ?? false,
    },
  } as Shell;
}
/**
 * Left out, stories count as enabled and the other switches as off.
 */
interface Situation {
  as?: 'worker' | 'company' | 'viewer';
  admin?: boolean;
  bare?: boolean;
  stories?: boolean;
  blocked?: boolean;
}

/** The name of a kept screen, the way of a redirect, the path of a plain page, or "none". */
function shown(address: string, situation?: Situation): string {
  const route = findRoute(shellAt(address, situation));
  if (!route) return 'none';
  // A name is looked for first, so a kept screen is shown by its name and not by its path.
  if ('name' in route) return route.name;
  if ('redirect' in route) return `→ ${route.redirect}`;
  // A path may be one text or a list; flattening treats both alike.
  return `page ${[route.path].flat().join(' ')}`;
}

/**
 * Without an opportunity_scope this address leads nowhere, as the rows show.
 */
const signal = '/SignalCenter?signal_id=4b9a1a52-6f0e-4a55-9b0a-0f1f5f6c7d8e';
/**
 * The joined text of the one entry that serves both profile paths.
 */
const profiles = 'page /ProfiloLavoratore /ProfiloAzienda';

describe('routes', () => {
  // Pairs of rows change one thing at a time. '/Azienda' is a kept hub for a company and a
  // redirect for a worker. Correcting the spelling of '/home/' keeps search and hash, while the
  // company profile keeps its companyId and loses the other parameter and the hash.
  it.each<[string, Situation | undefined, string]>([
    ['/', undefined, '→ /Home'],
    ['/dev-access', undefined, '→ /Home'],
    ['/auth/spotify', undefined, '→ /Impostazioni?tab=privacy&section=spotify'],
    ['/Home', undefined, 'home'],
    ['/home/?a=b#c', undefined, '→ /Home?a=b#c'],
    ['/Azienda', undefined, '→ /Lavoro'],
    ['/Azienda', { as: 'company' }, 'company-hub'],
    ['/GestioneAzienda', undefined, 'none'],
    ['/GestioneAzienda', { as: 'viewer' }, 'company-owner'],
    ['/TalentRadar', undefined, 'none'],
    ['/TalentRadar', { as: 'company' }, 'company-radar'],
    ['/AnalyticsAzienda', undefined, 'none'],
    ['/AnalyticsAzienda', { as: 'company' }, 'page /AnalyticsAzienda'],
    ['/Accordi', undefined, 'agreements'],
    ['/Accordi', { bare: true }, 'none'],
    ['/MarketIntelligence', undefined, 'none'],
    ['/MarketIntelligence', { admin: true }, 'market-intelligence'],
    ['/CreaStory', undefined, 'page /CreaStory'],
    ['/CreaStory', { stories: false }, 'none'],
    [`${signal}&opportunity_scope=flash`, undefined, 'page /SignalCenter'],
    [signal, undefined, 'none'],
    ['/ProfiloLavoratore', undefined, 'worker-owner'],
    ['/ProfiloLavoratore?manage=visibility', undefined, 'worker-owner'],
    ['/ProfiloLavoratore?manage=visibility&a=b', undefined, 'page /ProfiloLavoratore'],
    ['/ProfiloLavoratore', { as: 'company' }, '→ /GestioneAzienda'],
    ['/ProfiloLavoratore?workerId=g1', undefined, 'worker-preview'],
    ['/ProfiloLavoratore?workerId=g1', { as: 'company' }, profiles],
    ['/ProfiloLavoratore?workerId=m1', undefined, profiles],
    ['/ProfiloAzienda?companyId=c1', undefined, profiles],
    ['/ProfiloAzienda?companyId=c1', { blocked: true }, 'none'],
    ['/ProfiloAzienda', undefined, 'none'],
    ['/profiloazienda?utm_source=a&companyId=c1#b', undefined, '→ /ProfiloAzienda?companyId=c1'],
    ['/@giulia', undefined, 'page /@giulia'],
    ['/azienda/@forno/', undefined, 'page /azienda/@forno/'],
    ['/profile/nessuno', undefined, 'page /profile/nessuno'],
    ['/giulia', undefined, 'none'],
    ['/a/b/c', undefined, 'none'],
  ])('%s %j shows %s', (address, situation, expected) => {
    expect(shown(address, situation)).toBe(expected);
  });
});
