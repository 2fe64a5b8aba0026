/*
 * Checks how the rules of this folder read words: categories by name, skills and certificates
 * found in a text, and typed skills turned into rows. The cases run against the real tables, so a
 * change to their terms or order can change the results expected here.
 */
import { expect, it } from 'vitest';
import { jobCategoryColor, jobCategoryLabel, normalizeJobCategory } from './categories.records.ts';
import { jobCategories } from './sectors.records.ts';
import { parseSkillList, skillHashtag, toRequiredSkills } from './skills.records.ts';
import { mentionsAffirmed, suggestCertificates, suggestJobSkills } from './suggestions.records.ts';

it('finds every sector by its own labels', () => {
  for (const { id, label, fullLabel } of jobCategories) {
    expect([label, fullLabel].map((name) => normalizeJobCategory(name))).toEqual([id, id]);
  }
});

it.each([
  [' ALL ', 'all'],
  ['Tutte', 'altro'],
  ['?!', 'altro'],
  [null, 'altro'],
  ['constructor', 'altro'],
  ['Design', 'arte_media_creativita'],
  ['compliance', 'legale_giuridico'],
  ['contabilità', 'economia_finanza'],
  ['Hostess / Steward', 'eventi'],
])('takes the category %j for %s', (value, id) => {
  expect(normalizeJobCategory(value)).toBe(id);
});

it('keeps the label of an old key, and falls back only for "all"', () => {
  expect(['sviluppo', 'Sviluppo', 'all', '7'].map((value) => jobCategoryLabel(value, '?'))).toEqual(
    ['Sviluppo', 'Tech', '?', 'Altro'],
  );
  // An unknown key takes the colour of `altro`, while "all" has one of its own, equal to that of
  // Tech.
  expect([jobCategoryColor('7'), jobCategoryColor('all')]).toEqual(['#64748b', '#0ea5e9']);
});

// "Non solo" is no negation, a semicolon or full stop ends one, and "excellent" fails because a
// term must be a whole word.
it.each([
  ['non solo excel ma anche word', true],
  ['esperienza con excel. non serve la patente.', true],
  ['senza excel; poi excel ogni giorno', true],
  ['nessuna esperienza con excel richiesta', false],
  ['esperienza richiesta.excel non necessario', false],
  ['excellent', false],
])('tells whether "%s" asks for Excel', (text, asks) => {
  expect(mentionsAffirmed(text, ['Excel'])).toBe(asks);
});

it('suggests what the text affirms before what the sector usually needs', () => {
  const suggest = (title: string, description: string) =>
    suggestJobSkills({ title, description, category: 'ristorazione' });
  // "Cameriere" in the title gives 6 points plus 2 as usual for the sector. Inglese is usual too,
  // but being named only in a negated sentence costs it those 2 points.
  expect(suggest('Cameriere per evento serale', 'Non serve inglese.')).toEqual([
    'Servizio al tavolo',
    'Comunicazione',
  ]);
  // The points are 12, 10, 6, 2 and 2; the last two keep the order of the candidates.
  expect(suggest('Barista', 'Turno serale, uso della cassa. Inglese richiesto.')).toEqual([
    'Inglese',
    'Gestione cassa',
    'Caffetteria',
    'Comunicazione',
    'Servizio al tavolo',
  ]);
  expect(suggestJobSkills({})).toEqual(['Comunicazione', 'Organizzazione', 'Lavoro di squadra']);
  // The full stop put between title and description keeps "Senza" from negating the certificates.
  expect(
    suggestCertificates({
      title: 'Senza esperienza',
      description: 'Corso sicurezza e attestato HACCP',
    }),
  ).toEqual(['HACCP', 'Formazione sulla sicurezza']);
});

it('turns typed skills into rows that keep what an edit does not show', () => {
  const names = parseSkillList('excel, Excel ,,Lavoro  di squadra');
  expect(names.map(skillHashtag)).toEqual(['#Excel', '#LavoroDiSquadra']);
  const earlier = [
    'Word',
    { skill_name: 'Excel ', required_level: 'avanzato', is_mandatory: false },
  ];
  // Comparing values relies on the order in which the row is built. The plain "Word" is skipped,
  // and the missing `learnable_on_job` follows from `required`.
  expect(toRequiredSkills(names, earlier, 'required').map(Object.values)).toEqual([
    ['excel', 'avanzato', false, false],
    ['Lavoro  di squadra', 'base', true, false],
  ]);
});
