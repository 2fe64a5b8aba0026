import { finderOf, plain } from '#core/data/plain.ts';
import { type HelpQuestion, helpQuestions, helpTopics } from './questions.ts';

export const maxQueryLength = 160;

/** Whoever writes a whole question means its other words. */
const fillers = new Set(
  'a come del devo di faccio fare ho i il in la lo mi mia mio per posso si un una voglio vorrei'.split(
    ' ',
  ),
);

function meantBy(query: string): string {
  const words = plain(query).split(/[ ?!.,]+/);
  return words.filter((word) => !fillers.has(word)).join(' ') || query;
}

/** The questions of a topic that hold every word, in any order. */
export function searchHelpQuestions(query = '', topic: string = 'all'): HelpQuestion[] {
  const finds = finderOf(meantBy(query.slice(0, maxQueryLength)));
  const everywhere = topic === 'all' || !helpTopics.some(({ id }) => id === topic);
  return helpQuestions.filter(
    ({ category, question, answer, words }) =>
      (everywhere || category === topic) && finds(question, answer, words),
  );
}
