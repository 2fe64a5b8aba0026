import { finderOf, plain } from '#core/data/plain.ts';
import { type HelpQuestion, helpQuestions, helpTopics } from './questions.ts';

export const maxQueryLength = 160;

/** Whoever writes a whole question means its other words. */
const fillers = new Set(
  (
    'a al alla all come da dal dalla dall del della dell devo di dove faccio fare gli ho i il in l la ' +
    'le lo mi mia mie miei mio nel nella nell non per posso qualcuno si un una uno voglio vorrei'
  ).split(' '),
);

function meantBy(query: string): string {
  const words = plain(query).split(/[ ?!.,']+/);
  return words.filter((word) => !fillers.has(word)).join(' ') || query;
}

/** The questions of a topic that hold every word, in any order. */
export function searchHelpQuestions(query = '', topic: string = 'all'): HelpQuestion[] {
  const finds = finderOf(meantBy(query));
  const everywhere = topic === 'all' || !helpTopics.some(({ id }) => id === topic);
  return helpQuestions.filter(
    ({ category, question, answer, words }) =>
      (everywhere || category === topic) && finds(question, answer, words),
  );
}
