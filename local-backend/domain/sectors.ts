import { plain } from '#core/data/plain.ts';
import { normalizeJobCategory } from '#features/job-publication/rules/categories.records.ts';
import { jobCategories } from '#features/job-publication/rules/sectors.records.ts';
import { stemOf } from '../core/wordForms.ts';

/**
 * Companies name their sector from one list, workers freely, and both are looked for by another. This
 * says what belongs together: the sectors of jobs, of which a company's is one, and further words for
 * them, by which many companies are called.
 */
const belonging = {
  ristorazione: {
    jobs: ['ristorazione'],
    words:
      'ristorante trattoria osteria pizzeria pasticceria gelateria forno panificio panificazione',
  },
  edilizia: {
    jobs: ['edilizia', 'green_energy'],
    words: 'costruzioni ristrutturazioni carpenteria',
  },
  pulizie: { jobs: ['pulizie'], words: 'pulizia lavanderia' },
  logistica: { jobs: ['trasporti_logistica'], words: 'spedizioni traslochi' },
  eventi: { jobs: ['eventi'], words: 'catering congressi fiere' },
  hospitality: { jobs: ['hospitality'], words: 'albergo rifugio agriturismo ostello' },
};

const stemsIn = (text: string) =>
  plain(text)
    .match(/\p{L}+/gu)
    ?.map(stemOf) ?? [];

const sectors = Object.entries(belonging).map(([sector, { jobs, words }]) => {
  const named = jobCategories.filter(({ id }) => jobs.includes(id));
  const said = named.flatMap(({ aliases, specialties }) => [
    ...aliases,
    ...specialties.map(({ label }) => label),
  ]);
  // Of several words, one alone can mean anything: "event manager".
  const single = said.filter((name) => !/\s/.test(name));
  return { sector, jobs, own: stemsIn(words), all: stemsIn([words, ...single].join(' ')) };
});

/** "Altro" for whoever is in none of the sectors to choose from. */
const orOther = (found: typeof sectors) =>
  found.length ? found.map(({ sector }) => sector) : ['altro'];

export function sectorsOfWorker(categories: readonly string[]): string[] {
  const said = new Set(stemsIn(categories.join(' ')));
  return orOther(sectors.filter(({ all }) => all.some((stem) => said.has(stem))));
}

/** Names of no sector are the same in any form of their words. */
const jobSectorOf = (name: string) => normalizeJobCategory(name, stemsIn(name).join(' '));

/** Whether a worker is found under a category: a sector to choose from, or one in anybody's own words. */
export function isInCategory(categories: readonly string[], category: string): boolean {
  const wanted = plain(category.trim());
  return wanted === 'altro' || Object.hasOwn(belonging, wanted)
    ? sectorsOfWorker(categories).includes(wanted)
    : categories.map(jobSectorOf).includes(jobSectorOf(category));
}

export function sectorsOfCompany(name: string, industry: string | null | undefined): string[] {
  const said = new Set(stemsIn(name));
  return orOther(
    sectors.filter(
      ({ jobs, own }) => jobs.includes(industry ?? '') || own.some((stem) => said.has(stem)),
    ),
  );
}
