/*
 * Draws a CV as a first page with header, key figures and two columns, then adds plain pages for
 * the rest. One set of waiting lists passes through all steps: the columns take items from the
 * front as they draw them, and the continuation draws what remains. Both columns must therefore
 * finish before the lists are checked for leftovers. Blocks measure themselves first, so a caller
 * can compare their height with the page bottom before placing them.
 */
import type { LanguageItem } from '#features/worker-profile/page/profile.records.ts';
import {
  type Block,
  colors,
  compactEntry,
  descriptionStep,
  descriptionStyle,
  heading,
  headingHeight,
  panel,
  projectCard,
  skillRow,
  star,
  tallest,
  timelineEntry,
} from './brandedElements.adapter.ts';
import { continuationBand, headerBand, keyFigures } from './brandedHeader.adapter.ts';
import {
  type CvCertification,
  type CvConfig,
  type CvEducation,
  type CvProfile,
  type CvSection,
  listOf,
} from './cv.records.ts';
import type { CvImage } from './cvImages.adapter.ts';
import {
  cvPeriodLabel,
  cvSkillEntries,
  goalsOf,
  issueLabel,
  joined,
  textOf,
} from './cvTexts.records.ts';
import { bold, bottom, inRows, type Pen, regular } from './pen.adapter.ts';

const { sky, navy, slate, ice, mist } = colors;

interface Pictures {
  photo: CvImage;
  covers: readonly CvImage[];
}

/** A designed first page, and plain further ones for whatever did not fit on it. */
export function renderBrandedCv(pen: Pen, profile: CvProfile, config: CvConfig, shown: Pictures) {
  headerBand(pen, profile, config, shown.photo);
  // Both columns start at the y that the key figures return.
  const top = keyFigures(pen, profile);
  const waiting = waitingItems(profile, config, shown);
  leftColumn(pen, waiting, top);
  // Goals travel as a text and not as a waiting list, so they have their place on the first page
  // alone. An empty text draws no box.
  rightColumn(pen, waiting, top, config.sections.includes('goals') ? goalsOf(profile) : '');
  if (Object.values(waiting).some((items) => items.length > 0)) continuation(pen, waiting, profile);
}

/** What is drawn is taken out of these lists, so nothing is lost and nothing drawn twice. */
function waitingItems(profile: CvProfile, { sections }: CvConfig, { covers }: Pictures) {
  // Copies each list, because the columns remove items and the profile must keep its own. A
  // section that is not chosen becomes an empty list and so appears on no page.
  const of = <T>(key: CvSection, items: readonly T[]) => (sections.includes(key) ? [...items] : []);
  // Covers belong to projects by position, so they are joined here, before anything is taken out
  // and the positions shift.
  const projects = listOf(profile.portfolio_items).map((one, at) => ({
    ...one,
    cover: covers[at],
  }));
  return {
    experiences: of('experience', listOf(profile.work_experiences)),
    skills: of('skills', cvSkillEntries(profile)),
    education: of('education', listOf(profile.education)),
    certifications: of('certifications', listOf(profile.certifications)),
    languages: of('languages', listOf(profile.languages)),
    projects: of('portfolio', projects),
  };
}
type Waiting = ReturnType<typeof waitingItems>;

function school(pen: Pen, item: CvEducation, width: number): Block {
  const [title, subtitle] = [
    textOf(item.title, item.degree),
    textOf(item.school, item.institution),
  ];
  return compactEntry(pen, { title, subtitle, meta: cvPeriodLabel(item) }, width);
}

/**
 * The credential id is asked for on the further pages, where an entry is 86 wide instead of 56.5.
 */
function certificate(pen: Pen, item: CvCertification, width: number, withId = false): Block {
  const meta = joined([
    issueLabel(item),
    withId && item.credential_id && `ID ${item.credential_id}`,
  ]);
  const entry = { title: textOf(item.title), subtitle: textOf(item.issuer), meta, hasBullet: true };
  return compactEntry(pen, entry, width);
}

/**
 * The height comes from the caller, since rows are 7 high in the left column and 5.5 on further
 * pages.
 */
const language = (pen: Pen, item: LanguageItem, width: number, size: number, height: number) => ({
  height,
  draw(x: number, y: number) {
    const level = textOf(item.level);
    // The level is aligned to the right edge and the name gets what is left: with a width of 56.5
    // and a level 15 wide, 38.5.
    const room = width - pen.widthOf(level, size - 0.7) - 3;
    pen.text(textOf(item.name, 'Lingua'), x, y + 3.2, bold(size, navy, room));
    pen.text(level, x + width, y + 3.2, regular(size - 0.7, slate), 'right');
  },
});

function leftColumn(pen: Pen, waiting: Waiting, start: number): void {
  const width = 56.5;
  let top = start;
  // Takes items from the front and stops at the first that does not fit, so what is drawn is an
  // unbroken start of the list and the splice removes exactly that. If nothing fits, no card is
  // drawn and top stays for the next, perhaps smaller, card.
  function card<T>(title: string, items: T[], most: number, blockOf: (item: T) => Block): void {
    const blocks: Block[] = [];
    // Counts 15 above the first block and 2 below the last. Two rows of 9 make a card of 35, and
    // the next one starts 40 further down.
    let height = 17;
    for (const block of items.slice(0, most).map(blockOf)) {
      if (top + height + block.height > bottom) break;
      blocks.push(block);
      height += block.height;
    }
    if (blocks.length === 0) return;
    items.splice(0, blocks.length);
    panel(pen, 10, top, width + 10, height);
    star(pen, 16, top + 7, 1.45);
    pen.text(title.toUpperCase(), 20, top + 8.2, bold(8.2, navy));
    pen.line(15, top + 11, 15 + width, top + 11, [mist, 0.35]);
    let y = top + 15;
    // Moves on by the height a block reports, or by its measured height when draw returns nothing.
    for (const block of blocks) y += block.draw(15, y) ?? block.height;
    top += height + 5;
  }
  card('Competenze', waiting.skills, 6, (item) => skillRow(pen, item, width));
  card('Formazione', waiting.education, 2, (item) => school(pen, item, width));
  card('Certificazioni', waiting.certifications, 2, (item) => certificate(pen, item, width));
  card('Lingue', waiting.languages, 4, (item) => language(pen, item, width, 7, 7));
}

/**
 * The two lists are the same arrays that waiting holds, so removing from them here is what the
 * continuation sees.
 */
function rightColumn(pen: Pen, { experiences, projects }: Waiting, top: number, goals: string) {
  const [x, width] = [82.5, 117.5];
  let y = top;
  if (goals) {
    // Five lines give a box of 13 + 17.5 = 30.5, and the column continues 4 below it.
    const lines = pen.wrap(goals, width - 10, 7.4, 5);
    const height = 13 + lines.length * 3.5;
    pen.box(x, y, width, height, { fill: ice, radius: 2.5 });
    pen.text('OBIETTIVO PROFESSIONALE', x + 5, y + 6, bold(7.2, sky));
    pen.text(lines, x + 5, y + 11, descriptionStyle);
    y += height + 4;
  }
  // Built anew on each call, because the first entry changes after every shift. The list must not
  // be empty, which both conditions below check first. An entry counts as last only when no other
  // is waiting, also not for a further page.
  const next = () => timelineEntry(pen, experiences[0]!, width, experiences.length === 1);
  // Without room for the first entry the heading is not drawn either, so it cannot stand alone at
  // the bottom.
  if (experiences.length > 0 && y + headingHeight + next().estimate <= bottom) {
    y = heading(pen, 'Esperienza', x, y, width);
    while (experiences.length > 0 && y + next().estimate <= bottom) {
      // Must draw before the shift, which changes what next() refers to.
      y += next().draw(x, y);
      experiences.shift();
    }
    y += 2;
  }
  // Up to two cards side by side: 56.5 wide in steps of 60.5, which leaves 4 between them. They
  // are placed together or left together for a further page.
  const cards = projects.slice(0, 2).map((project) => projectCard(pen, project, 56.5));
  if (cards.length === 0 || y + headingHeight + tallest(cards) > bottom) return;
  y = heading(pen, 'Progetti in evidenza', x, y, width);
  cards.forEach((card, at) => card.draw(x + at * 60.5, y));
  projects.splice(0, 2);
}

function continuation(pen: Pen, waiting: Waiting, profile: CvProfile): void {
  const [x, width] = [15, 180];
  // Holds no usable position until the first newPage sets it to 32, below the band.
  let y = 0;
  function newPage(title?: string): void {
    pen.doc.addPage();
    continuationBand(pen, profile);
    y = title ? heading(pen, title, x, 32, width) : 32;
  }
  function ensure(height: number, title?: string): void {
    if (y + height > bottom) newPage(title);
  }
  // Asks for the heading and the first row together, so a first row of 20 needs 32 free. The page
  // break gets no title here, because the heading follows at once.
  function begin(section: string, need: number): string {
    const title = `${section} · continua`;
    ensure(headingHeight + need);
    y = heading(pen, title, x, y, width);
    return title;
  }
  /** `spare` must be free below a row; `gap` is left there. */
  function pairs(section: string, blocks: Block[], { spare = 0, gap = 0, second = 109 } = {}) {
    // An empty section must leave before its heading is drawn; the tallest of no blocks would also
    // be minus infinity.
    if (blocks.length === 0) return;
    const title = begin(section, tallest(blocks.slice(0, 2)) + spare);
    // The taller block of a row sets the step: heights of 9 and 12 with a gap of 2 move y by 14. A
    // break between rows repeats the title.
    for (const row of inRows(blocks, 2)) {
      ensure(tallest(row) + spare, title);
      row.forEach((block, at) => block.draw(at === 0 ? x : second, y));
      y += tallest(row) + gap;
    }
    y += 2;
  }
  function timeline(items: Waiting['experiences']): void {
    const title = begin('Esperienza professionale', 18);
    const linesIn = (room: number) => Math.floor(room / descriptionStep);
    for (const [at, item] of items.entries()) {
      ensure(18, title);
      const entry = timelineEntry(pen, item, width, at === items.length - 1);
      // Keeps 18 for the title part and counts the lines in the rest: 60 free leaves 42, which
      // holds 11 lines. At least 3 are shown.
      const room = Math.max(3, linesIn(bottom - y - 18));
      // A last line alone would take a page of its own.
      const { length } = entry.description;
      // With room for 11, a text of 12 lines shows 9 and carries 3 over, while one of 30 shows the
      // full 11.
      const shown = length > room ? Math.min(room, Math.max(3, length - 3)) : room;
      y += entry.draw(x, y, shown);
      // A copy, so the splice below shortens the rest and not the entry's own lines.
      const rest = entry.description.slice(shown);
      while (rest.length > 0) {
        newPage(title);
        pen.text(`${textOf(item.title, 'Esperienza')} · continua`, 23, y, bold(8, slate));
        y += 5;
        const lines = rest.splice(0, linesIn(bottom - y));
        pen.text(lines, 23, y, descriptionStyle);
        y += lines.length * descriptionStep + 5;
      }
    }
    y += 2;
  }

  // These blocks are built after the first page took its share, so they hold leftovers. Pairs span
  // 15 to 195: 86 wide with the second at 109, or 87 wide with the second at 108.
  const skills = waiting.skills.map((item) => skillRow(pen, item, 86));
  const schools = waiting.education.map((item) => school(pen, item, 86));
  const certificates = waiting.certifications.map((item) => certificate(pen, item, 86, true));
  const languages = waiting.languages.map((item) => language(pen, item, 86, 7.2, 5.5));
  const projects = waiting.projects.map((item) => projectCard(pen, item, 87));
  newPage();
  if (waiting.experiences.length > 0) timeline(waiting.experiences);
  pairs('Competenze', skills, { spare: 2, gap: 2 });
  pairs('Formazione', schools);
  pairs('Certificazioni', certificates);
  pairs('Lingue', languages, { spare: 1 });
  pairs('Portfolio', projects, { spare: 4, gap: 6, second: 108 });
}
