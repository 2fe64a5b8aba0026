/*
 * Checks the page plan for a table of addresses. `describePage` turns a plan into the names of its
 * true traits, so each row reads as one string and an unexpected extra trait fails as surely as a
 * missing one.
 */
import { expect, it } from 'vitest';
import { planPage } from './pagePlan.ts';

const traits = [
  'isFullScreen',
  'isOwnerProfile',
  'hasHeader',
  'startsAtTop',
  'hasBackControl',
  'isDeepSection',
] as const;

function describePage(address: string, contextType: 'worker' | 'company', registered = false) {
  // The base only lets a relative address be parsed; path and query alone reach the plan.
  const { pathname, search } = new URL(address, 'https://quillorant.test');
  const ownerPath = contextType === 'worker' ? '/ProfiloLavoratore' : '/GestioneAzienda';
  const plan = planPage(
    { pathname, search },
    { contextType, tabPaths: ['/Home', '/Messaggi', ownerPath], isPreviewRegistered: registered },
  );
  // Names come out in the order of `traits`, so expected strings must keep that order.
  return traits.filter((trait) => plan[trait]).join(' ');
}

it.each([
  ['/Home', 'worker', 'hasHeader'],
  ['/Aiuto', 'worker', 'hasHeader hasBackControl'],
  ['/CreaStory', 'worker', 'isFullScreen startsAtTop'],
  ['/ProfiloLavoratore', 'worker', 'isOwnerProfile startsAtTop'],
  ['/ProfiloLavoratore?manage=visibility', 'worker', 'isOwnerProfile startsAtTop isDeepSection'],
  ['/ProfiloLavoratore?workerId=w2', 'worker', 'startsAtTop hasBackControl'],
  ['/ProfiloAzienda?companyId=c2', 'worker', 'startsAtTop hasBackControl'],
  ['/GestioneAzienda', 'company', 'hasHeader startsAtTop'],
  ['/Impostazioni?tab=privacy&section=spotify', 'worker', 'hasHeader hasBackControl isDeepSection'],
] as const)('%s as %s: %s', (address, contextType, expected) => {
  expect(describePage(address, contextType)).toBe(expected);
});

it('gives the header up while one looks at oneself as a visitor', () => {
  // A registered preview counts as a profile, which removes the header and gives a back control
  // even though this path is a tab root.
  expect(describePage('/GestioneAzienda', 'company', true)).toBe('startsAtTop hasBackControl');
});
