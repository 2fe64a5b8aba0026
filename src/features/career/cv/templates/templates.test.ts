/*
 * Renders real PDFs with each template and reads them back with pdf.js, so the checks concern what
 * stands on the page and not which drawing calls were made. One helper gives texts with their
 * positions, another only their strings, and numbered marks make lost or doubled lines countable.
 * The last test needs no PDF: it checks the functions that word names, periods, contacts and
 * skills.
 */
import { readFile } from 'node:fs/promises';
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { describe, expect, it, vi } from 'vitest';
import {
  cvFileName,
  type CvProfile,
  type CvTemplate,
  cvTemplates,
  defaultCvConfig,
} from './cv.records.ts';
import {
  buildCvContactItems,
  cvPeriodLabel,
  cvSkillEntries,
  cvSkillLevel,
  cvSkillNames,
  startingCvConfig,
} from './cvTexts.records.ts';
import { renderCvPdf } from './renderCvPdf.adapter.ts';

// Vitest lifts this call above the imports, so the renderer already gets these faces when it
// loads. The font path is relative, so the tests must run from the folder that holds node_modules.
vi.mock('./cvFaces.adapter.ts', () => {
  // Reading as latin1 gives one character for each byte, which is the form the pen expects; utf8
  // would spoil the font.
  const face = (weight: string) =>
    readFile(`node_modules/@expo-google-fonts/arimo/${weight}/Arimo_${weight}.ttf`, 'latin1');
  return {
    loadWideFaces: async () => ({ normal: await face('400Regular'), bold: await face('700Bold') }),
  };
});

/** The texts of each page and where they stand, as a reader of PDFs finds them. */
async function itemsOf(profile: CvProfile, template: CvTemplate) {
  const file = await renderCvPdf(profile, { ...defaultCvConfig, template });
  const read = await getDocument({ data: await file.arrayBuffer(), verbosity: 0 }).promise;
  return Promise.all(
    Array.from({ length: read.numPages }, async (_, at) => {
      // Pages are numbered from 1 in pdf.js, while the array counts from 0.
      const { items } = await (await read.getPage(at + 1)).getTextContent();
      // By its type an item may also be a marked-content entry, which has no str; those are
      // dropped.
      return items.flatMap((item) => ('str' in item ? item : []));
    }),
  );
}

const pagesOf = async (profile: CvProfile, template: CvTemplate) =>
  (await itemsOf(profile, template)).map((page) => page.map(({ str }) => str));

/**
 * many(2, 'riga') gives <riga0> and <riga1>. The closing bracket keeps <x1> from being found
 * inside <x10>.
 */
const many = (count: number, name: string) =>
  Array.from({ length: count }, (_, at) => `<${name}${at}>`);

describe.each(cvTemplates.map(({ key }) => key))('%s', (template) => {
  it('draws an empty profile on one page', async () => {
    const pages = await pagesOf({}, template);
    expect(pages).toHaveLength(1);
    expect(pages[0]).toContain('Generato con Quillorant · Pagina 1/1');
  });

  it('keeps the letters of a name, also beside a sign that no face has', async () => {
    // Ș, Č and Ł all lie outside the built-in faces, so this text takes the path with the wide
    // ones.
    const [page] = await pagesOf({ full_name: 'Ștefan Čapek', bio: 'Łódź 🙂 e Torino' }, template);
    expect(page).toContain('Ștefan Čapek');
    // The pattern accepts anything in place of the emoji, even nothing: only the letters around it
    // must survive.
    expect(page!.join(' ')).toMatch(/Łódź.*e Torino/);
  });

  it('sets a long name smaller instead of cutting it', async () => {
    const full_name =
      'Massimiliano Alessandro Bartolomeo Della Francesca-Montecuccoli di Sant’Angelo in Vado';
    const [page] = await pagesOf({ full_name, profile_image: 'photo' }, template);
    // A wrapped name comes back as several texts, so they are joined and runs of space made one
    // before comparing.
    expect(page!.join(' ').replace(/\s+/g, ' ')).toContain(full_name);
  });

  it('keeps long titles clear of what stands beside them', async () => {
    const title =
      'Responsabile della cucina centrale e coordinatrice dei banchetti per matrimoni ed eventi aziendali';
    const period = { start_date: '2019-03', end_date: '2020-01' };
    const profile = {
      work_experiences: [{ ...period, title }],
      skills: [{ name: 'Ottimizzazione'.repeat(3), level: 'intermedio' }],
      languages: [{ name: 'Lingua dei segni italiana, anche tattile', level: 'madrelingua' }],
    };
    // The last two numbers of a transform are the x and y of the text's start, and width is in the
    // same units, so their sum is where the text ends. Blank texts would report false overlaps.
    const items = (await itemsOf(profile, template))
      .flat()
      .filter(({ str }) => str.trim())
      .map(({ str, width, transform: [, , , , x, y] }) => ({ str, x, y, end: x + width }));
    // A text counts when another on exactly the same baseline starts strictly inside it. One
    // running from 50 to 120 is caught by a neighbour at 100, but not by one at 120.
    const covers = items.filter(({ x, y, end }) =>
      items.some((next) => next.y === y && next.x > x && next.x < end),
    );
    // Comparing the strings instead of their number makes a failure name the texts at fault.
    expect(covers.map(({ str }) => str)).toEqual([]);
  });

  it('ends no page with the heading of what follows', async () => {
    const lone: string[] = [];
    // Growing filler moves the page breaks past every kind of section. The steps run 2, 6, 10 up
    // to 58, all even, so lines / 2 stays whole; the remainders vary the entries, at 6 giving one
    // job and six schools.
    for (let lines = 2; lines < 60; lines += 4) {
      const description = many(14, 'riga').join('\n');
      const pages = await itemsOf(
        {
          bio: many(lines, 'riga').join('\n'),
          career_goals: { professional_goal: many(lines / 2, 'riga').join('\n') },
          work_experiences: many(lines % 5, 'x').map((title) => ({ title, description })),
          education: many(lines % 7, 'x').map((title) => ({ title, description })),
          portfolio_items: many(3, 'x').map((title) => ({ title, description })),
        },
        template,
      );
      for (const page of pages) {
        const texts = page.filter(({ str }) => str.trim() && !str.startsWith('Generato'));
        const yOf = ({ transform }: (typeof page)[number]) => transform[5] as number;
        // In a PDF y grows upwards, so the smallest one is the lowest text on the page.
        const lowest = Math.min(...texts.map(yOf));
        const last = texts.filter((one) => yOf(one) === lowest).map(({ str }) => str);
        // Headings are recognised by having no lower-case letter, which is why the filler is
        // written in lower case. A page with nothing but its footer is reported too, since every
        // holds for an empty list.
        if (last.every((str) => str === str.toUpperCase())) lone.push(`${lines}: ${last.join()}`);
      }
    }
    expect(lone).toEqual([]);
  });

  it('draws every item and every line of a long description once', async () => {
    const titled = (count: number, name: string) => many(count, name).map((title) => ({ title }));
    const description = many(170, 'riga').join('\n');
    const profile = {
      work_experiences: [...titled(12, 'lavoro'), { title: 'Lungo', description }],
      skills: many(7, 'abilita'),
      education: titled(3, 'scuola'),
      certifications: titled(3, 'titolo'),
      languages: many(5, 'lingua').map((name) => ({ name })),
      portfolio_items: titled(9, 'progetto'),
    };
    const text = (await pagesOf(profile, template)).flat().join(' ');
    // Sorting leaves each template free to place its sections as it likes, while a lost or
    // repeated mark still makes the lists differ. The names carry no accents because \w matches
    // none.
    const marks = (of: string) => of.match(/<\w+>/g)!.toSorted();
    expect(marks(text)).toEqual(marks(JSON.stringify(profile)));
    // The long job runs over a page and its title is repeated there. That title has no brackets,
    // so the repetition does not disturb the count above.
    expect(text).toContain('Lungo · continua');
  });
});

it('writes names, periods, links and levels', () => {
  // Accents are dropped and spaces become hyphens; a name that leaves nothing usable becomes the
  // fallback.
  expect(['Perché è così', ' !? '].map(cvFileName)).toEqual(['Perche-e-cosi', 'curriculum']);
  // A job marked current shows as ongoing even though it has an end date. Dates typed as free text
  // are kept as they are.
  const period = { start_date: '2020-05', end_date: '2021-01', current: true };
  const typed = { start_date: '2019', end_date: 'maggio 2020' };
  const periods = ['mag 2020 – Presente', '2019 – maggio 2020', ''];
  expect([period, typed, {}].map(cvPeriodLabel)).toEqual(periods);
  const profile = { phone: '1', social_links: { linkedin: 'www.example.com/in/sara/' } };
  expect(buildCvContactItems(profile, defaultCvConfig)).toEqual([
    { label: 'example.com/in/sara', url: 'https://www.example.com/in/sara/' },
  ]);
  // The starting settings show a contact the profile really has: here the e-mail comes first, then
  // the phone, and an empty profile gives none.
  const reached = [{ email: 'a@b.example', phone: '1' }, { phone: '1' }, {}].map(
    (one) => buildCvContactItems(one, startingCvConfig(one))[0]?.label,
  );
  expect(reached).toEqual(['a@b.example', '1', undefined]);
  // The worded level wins over the numbers beside it, 150 is held to 100, and 66.5 rounds up to
  // 67.
  const levels = [
    { percentage: 0, proficiency: 80, level: 'base' },
    { score: 150 },
    { score: 66.5 },
  ];
  expect(levels.map((skill) => cvSkillLevel(skill).label)).toEqual(['base', '100%', '67%']);
  // The same skill in two lists, differing only in its capital, is one entry but still two names.
  const twice = { technical_skills: [{ name: 'Saldatura' }], skills: ['saldatura'] };
  expect([cvSkillEntries(twice).length, cvSkillNames(twice).length]).toEqual([1, 2]);
});
