import { ownerOfAlias } from '../domain/aliases.ts';
import { companies, workers } from './people.ts';
import { defineSeed } from './world.ts';

/** Who keeps whom on their Radar: people by their login, companies by their alias. */
const radars: Record<string, string> = {
  giulia: 'luca nadia vignedisanluri fornovesuvio',
  marco: 'ahmed solediponente',
  sara: 'ferrerolegno vignedisanluri chiara',
  chiara: 'giulia ferrerolegno',
  luca: 'giulia marco ferrerolegno',
  ferrerolegno: 'luca tommaso sara solediponente',
  fornovesuvio: 'nadia giulia vignedisanluri',
  solediponente: 'marco ferrerolegno',
  'casa-adige': 'giulia sara irina',
};

export default defineSeed(async ({ as, backend, daysAgo }) => {
  const contextOf = (name: string) =>
    ownerOfAlias(backend.db, workers.find(({ login }) => login === name)?.alias ?? name)!;
  const personFor = (name: string) =>
    as(companies.find(({ alias }) => alias === name)?.owner ?? name);

  // One company looks around without showing who it is.
  daysAgo(12);
  const { context_type, context_id } = contextOf('casa-adige');
  await personFor('casa-adige').call('manage_radar_preferences', {
    context_type,
    context_id,
    action: 'update',
    identity_mode: 'anonymous',
  });

  for (const [index, [name, followed]] of Object.entries(radars).entries()) {
    const follower = contextOf(name);
    for (const [place, target] of followed.split(' ').map(contextOf).entries()) {
      daysAgo(8 - index, `09:1${place}`);
      await personFor(name).call('manage_follow_radar', {
        action: 'add',
        follower_context_type: follower.context_type,
        follower_context_id: follower.context_id,
        target_context_type: target.context_type,
        target_context_id: target.context_id,
      });
    }
  }
});
