import { connect } from '../domain/network.ts';
import { defineSeed } from './world.ts';

/** Who is connected with whom: enough for a feed of one's own, few enough to get to know others. */
const circles: Record<string, string> = {
  giulia: 'marco sara chiara ahmed irina ferrerolegno solediponente',
  marco: 'irina elena ferrerolegno tommaso sara',
  sara: 'davide nadia elena fornovesuvio',
  davide: 'ahmed fornovesuvio nadia',
  ahmed: 'tommaso luca solediponente',
  elena: 'casa-adige nadia tommaso chiara',
  luca: 'chiara irina solediponente',
  nadia: 'vignedisanluri tommaso',
  chiara: 'vignedisanluri',
  admin: 'elena irina',
  ferrerolegno: 'solediponente sara',
};

export default defineSeed(({ backend, daysAgo, through }) => {
  for (const [index, [name, others]] of Object.entries(circles).entries()) {
    daysAgo(24 - (index % 3), '18:00');
    backend.command((tools) => {
      for (const other of others.split(' ')) connect(tools, through(name), through(other));
    });
  }
});
