/*
 * Fills the Radars of people and companies, first making one company anonymous. Names on both
 * sides are resolved to type and id, and the clock moves on between followers.
 */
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

export default defineSeed(async ({ daysAgo, through }) => {
  // One company looks around without showing who it is.
  daysAgo(12);
  // Set twelve days ago, before the first follow at eight days.
  const modesty = { action: 'update', identity_mode: 'anonymous' };
  await through('casa-adige').act('manage_radar_preferences', modesty);

  for (const [index, [name, followed]] of Object.entries(radars).entries()) {
    const follower = through(name);
    for (const [place, target] of followed.split(' ').map(through).entries()) {
      // The ninth follower, with index 8, lands on today; a tenth would need a larger start.
      // Places give 09:10, 09:11 and so on.
      daysAgo(8 - index, `09:1${place}`);
      await follower.call('manage_follow_radar', {
        action: 'add',
        follower_context_type: follower.type,
        follower_context_id: follower.id,
        target_context_type: target.type,
        target_context_id: target.id,
      });
    }
  }
});
