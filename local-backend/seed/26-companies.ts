/*
 * Completes the company pages with profile, section visibility, reality card, projects and needs.
 * `describe` does this for one company; the seed runs it for the companies in `byAlias` and for
 * one it founds itself, all in a single command.
 */
import { companySectionKeys } from '#features/company-profile/page/projection.records.ts';
import { newId, type Tools } from '../core/tools.ts';
import { writeRealityCard } from '../domain/companies/reality.ts';
import { createCompany } from '../domain/spaces.ts';
import type { DemoCompany } from './companies/demoCompany.ts';
import { ferrerolegno } from './companies/ferreroLegno.ts';
import {
  casaAdige,
  fornovesuvio,
  rifugio,
  solediponente,
  vignedisanluri,
} from './companies/others.ts';
import { defineSeed } from './world.ts';

/**
 * The keys have to be company aliases, because `through` looks the companies up by them.
 */
const byAlias = {
  ferrerolegno,
  fornovesuvio,
  solediponente,
  vignedisanluri,
  'casa-adige': casaAdige,
};
const contents = ['posts', 'jobs', 'reviews', 'stories', 'reels'];

function describe(tools: Tools, company_id: string, demo: DemoCompany): void {
  const { db, now } = tools;
  // Sections listed in `contents` are open to everybody, while the others take the audience of the
  // demo company.
  const audiences = companySectionKeys.map((key) => [
    key,
    contents.includes(key) ? 'public' : demo.audience,
  ]);
  db.update('company', company_id, { ...demo.profile, visibility: Object.fromEntries(audiences) });
  if (demo.reality) writeRealityCard(tools, company_id, 'published', demo.reality);
  const collections = { company_project: demo.projects, company_need: demo.needs };
  for (const [table, items = []] of Object.entries(collections)) {
    for (const [place, item] of items.entries()) {
      // The first item gets the highest number: three projects receive 3, 2 and 1.
      const priority = items.length - place;
      db.insert(table, {
        id: newId(),
        company_id,
        priority,
        created_at: now,
        updated_at: now,
        ...item,
      });
    }
  }
}

export default defineSeed(({ as, backend, daysAgo, through }) => {
  daysAgo(19, '17:30');
  backend.command((tools) => {
    for (const [alias, demo] of Object.entries(byAlias)) {
      describe(tools, through(alias).id, demo);
    }
    // Founded here, so its id comes straight from `createCompany` and it needs no entry in
    // `byAlias`.
    const closedForWinter = createCompany(tools, as('tommaso').accountId, {
      name: 'Rifugio Cima Larici',
      alias: 'cimalarici',
      city: 'Trento, Trentino-Alto Adige',
    });
    describe(tools, closedForWinter, rifugio);
  });
});
