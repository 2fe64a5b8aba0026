import type { CvConfig, CvProfile } from './cv.records.ts';
import type { CvImage } from './cvImages.adapter.ts';
import { buildCvContactItems, cvContactLabel, jobTitleOf, nameOf } from './cvTexts.records.ts';
import { createFlow, type CvEntry, drawSections, tallestKept } from './flow.adapter.ts';
import { bold, inRows, type Pen, regular, white } from './pen.adapter.ts';

const palette = {
  accent: [0, 82, 155],
  dark: [0, 50, 110],
  body: [35, 47, 62],
  muted: [91, 107, 126],
  line: [181, 211, 232],
} as const;
const { accent, dark, body, muted } = palette;
const [left, right] = [21, 194];
/** The column of values, beside that of the labels. */
const [column, width] = [62, 132];

const titles = {
  summary: 'Profilo professionale',
  goals: 'Obiettivi professionali',
  experience: 'Esperienza professionale',
  education: 'Istruzione e formazione',
  skills: 'Competenze professionali',
  languages: 'Competenze linguistiche',
  certifications: 'Certificazioni',
  portfolio: 'Progetti e portfolio',
};

export function renderEuropeanCv(
  pen: Pen,
  profile: CvProfile,
  config: CvConfig,
  photo: CvImage,
): void {
  function sideBand(): void {
    pen.box(0, 0, 11, 297, { fill: dark });
    pen.box(11, 0, 2, 297, { fill: accent });
  }
  const flow = createFlow(pen, profile, {
    ...{ left, right, palette },
    caption: ['Curriculum europeo', 7.3],
    drawPage: sideBand,
    drawHeading(title, y) {
      pen.box(left, y, right - left, 8, { fill: accent, radius: 1.5 });
      pen.text(title, 25, y + 5.5, bold(8.5, white));
    },
  });
  const label = (text: string) => pen.text(text.toUpperCase(), left, flow.y, bold(7.5, muted));

  const heightOf = (lines: readonly string[], leading: number) =>
    Math.max(8, lines.length * leading + 2);

  /** A row stays on one page, unless it is longer than a page. */
  function partsOf(value: string, style = regular(9.1, body), leading = 4.3): string[][] {
    const wrapped = pen.wrap(value, Math.min(width, style.room ?? width), style.size);
    return inRows(wrapped, Math.floor(tallestKept / leading) - 1);
  }

  function row(name: string, value: string, style = regular(9.1, body), leading = 4.3): void {
    if (!value) return;
    for (const lines of partsOf(value, style, leading)) {
      flow.ensure(heightOf(lines, leading));
      label(name);
      pen.text(lines, column, flow.y, style);
      flow.y += lines.length * leading + 3;
    }
  }

  function header(): void {
    sideBand();
    pen.text('CURRICULUM EUROPEO', left, 18, bold(8.3, accent));
    flow.y = 25;
    flow.photo(photo, 174);
    label('NOME');
    const room = photo ? 105 : width;
    const name = pen.wrapWhole(nameOf(profile, 'Curriculum'), room, 20, 2);
    pen.text(name.lines, column, flow.y, bold(name.size, dark, room));
    flow.y += name.lines.length * 7.6 + 2;
    row('Profilo', jobTitleOf(profile), bold(10.2, accent, room), 4.7);
    for (const [at, item] of buildCvContactItems(profile, config, cvContactLabel).entries()) {
      flow.ensure(5);
      if (at === 0) label('CONTATTI');
      pen.contact(item, column, flow.y, regular(8.2, body));
      flow.y += 4.4;
    }
    if (photo) flow.y = Math.max(flow.y, 43);
  }

  const linesOf = ({ title, subtitle, description }: CvEntry) => ({
    title: pen.wrap(title, width, 10),
    subtitle: pen.wrap(subtitle, width, 8.5),
    description: pen.wrap(description, width, 8.9),
  });

  header();
  drawSections(flow, profile, config, {
    titles,
    listNeed: 12,
    proseNeed: (text) => heightOf(partsOf(text)[0]!, 4.3),
    prose: (text, name) => row(name, text),
    estimate(entry) {
      const { title, subtitle, description } = linesOf(entry);
      return title.length * 4.6 + subtitle.length * 3.9 + description.length * 4.15 + 8;
    },
    entry(entry, section) {
      const { title, subtitle, description } = linesOf(entry);
      pen.text(pen.wrap(entry.period, 33, 8, 2), left, flow.y, bold(8, accent, 33));
      pen.text(title, column, flow.y, bold(10, dark, width));
      flow.y += title.length * 4.6;
      if (entry.subtitle) {
        pen.text(subtitle, column, flow.y, bold(8.5, accent, width));
        flow.y += subtitle.length * 3.9;
      }
      if (entry.description) {
        flow.describe(description, entry, section, {
          ...{ x: column, step: 4.15, style: regular(8.9, body) },
          continued: { need: 8, size: 8 },
        });
      }
      flow.y += 5;
    },
    skills(names) {
      for (const pair of inRows(names, 2)) {
        // A long name would run into its neighbour.
        const cells = pair.map((name) => pen.wrap(`• ${name}`, 64, 8.8));
        const extra = (Math.max(...cells.map((lines) => lines.length)) - 1) * 3.6;
        flow.ensure(6 + extra);
        cells.forEach((lines, at) => pen.text(lines, column + at * 66, flow.y, regular(8.8, body)));
        flow.y += 5.2 + extra;
      }
      flow.y += 1;
    },
    language(name, level) {
      pen.text(name, column, flow.y, bold(8.8, dark, width - pen.widthOf(level, 8.2) - 3));
      pen.text(level, right, flow.y, regular(8.2, muted), 'right');
      flow.y += 5.2;
    },
  });
}
