/*
 * Finds the actors in a given backend and runs every scene for them in turn, then hands back the
 * actors with the ids that the scenes returned.
 */
import type { Backend } from '../backend.ts';
import { administrate, keepAccount, planAndListen } from './account.fixtures.ts';
import { type Life, personIn } from './actor.fixtures.ts';
import { runCompanies } from './companies.fixtures.ts';
import { chat, post, tellStories } from './speaking.fixtures.ts';
import { meetOthers } from './vouching.fixtures.ts';
import { keepProfile, offerWork } from './working.fixtures.ts';

/** Luca of the demo world, with something of his own in every feature. */
export async function liveWholeLife(backend: Backend) {
  // One person may act under two aliases: employer is 'luca' again, but as 'solediponente'.
  const life: Life = {
    backend,
    luca: personIn(backend, 'luca', 'luca.gattuso'),
    chiara: personIn(backend, 'chiara', 'chiara_lombardi'),
    sara: personIn(backend, 'sara', 'saraconti'),
    employer: personIn(backend, 'luca', 'solediponente'),
    ferrero: personIn(backend, 'marco', 'ferrerolegno'),
  };
  // The scenes are awaited from top to bottom, as later ones may build on earlier rows. Their
  // results merge into one object, so a key returned twice would keep only the last id.
  const things = {
    ...(await keepProfile(life)),
    ...(await post(life)),
    ...(await tellStories(life)),
    ...(await chat(life)),
    ...(await offerWork(life)),
    ...(await meetOthers(life)),
    ...(await runCompanies(life)),
    ...(await planAndListen(life)),
    ...(await administrate(life)),
    ...(await keepAccount(life)),
  };
  // By which he is found is written with the first search.
  await life.sara.act('search_public_identities', { opportunity_scope: 'career', query: 'luca' });
  return { ...life, things };
}
