import type { CvConfig, CvProfile } from './cv.records.ts';
import type { CvImage } from './cvImages.adapter.ts';
import { buildCvContactItems, cvContactLabel, jobTitleOf, nameOf } from './cvTexts.records.ts';
import { createFlow, type CvEntry, drawSections } from './flow.adapter.ts';
import { bold, flowContacts, inRows, type Pen, regular, type Style } from './pen.adapter.ts';

const palette = {
  accent: [51, 65, 85],
  dark: [17, 24, 39],
  body: [45, 55, 72],
  muted: [100, 116, 139],
  line: [203, 213, 225],
} as const;
const { accent, dark, body, muted } = palette;
const [left, right, width] = [18, 192, 174];

const titles = {
  summary: 'Profilo professionale',
  goals: 'Obiettivi professionali',
  experience: 'Esperienza professionale',
  education: 'Formazione',
  skills: 'Competenze',
  languages: 'Lingue',
  certifications: 'Certificazioni',
  portfolio: 'Portfolio',
};

/** One sober column, which programs that read CVs can follow. */
export function renderClassicCv(
  pen: Pen,
  profile: CvProfile,
  config: CvConfig,
  photo: CvImage,
): void {
  const flow = createFlow(pen, profile, {
    ...{ left, right, palette },
    caption: ['Curriculum professionale', 7.5],
    drawHeading(title, y) {
      pen.text(title, left, y + 4.5, bold(9, dark));
      pen.line(left, y + 7, right, y + 7, [accent, 0.35]);
    },
  });

  function paragraph(lines: readonly string[], style: Style, leading: number): void {
    for (const line of lines) {
      flow.ensure(leading + 1);
      pen.text(line, left, flow.y, style);
      flow.y += leading;
    }
  }

  function header(): void {
    const room = photo ? 148 : width;
    flow.photo(photo, 173);
    const name = pen.wrapWhole(nameOf(profile, 'Curriculum'), room, 22, 2);
    pen.text(name.lines, left, 25.5, bold(name.size, dark, room));
    flow.y = 31.5 + (name.lines.length - 1) * 8.9;
    const jobTitle = jobTitleOf(profile);
    if (jobTitle) paragraph(pen.wrap(jobTitle, room, 10.5), bold(10.5, accent, room), 4.7);
    const contacts = buildCvContactItems(profile, config, cvContactLabel);
    if (contacts.length > 0) {
      flow.y = flowContacts(pen, contacts, {
        ...{ x: left, y: flow.y, width: room, style: regular(8.1, muted), rowGap: 4.1 },
        bullet: { color: palette.line, at: 1.1, room: 3.5 },
      });
    }
    if (photo) flow.y = Math.max(flow.y, 42);
    pen.line(left, flow.y, right, flow.y, [accent, 0.45]);
    flow.y += 4;
  }

  function linesOf({ title, subtitle, period, description }: CvEntry) {
    const periodRoom = period ? Math.min(42, pen.widthOf(period, 8.1) + 3) : 0;
    const titleRoom = width - periodRoom;
    return {
      titleRoom,
      title: pen.wrap(title, titleRoom, 10.3),
      subtitle: pen.wrap(subtitle, width, 8.8),
      description: pen.wrap(description, width, 9),
    };
  }

  header();
  drawSections(flow, profile, config, {
    titles,
    listNeed: 10,
    proseNeed: () => 12,
    prose(text) {
      paragraph(pen.wrap(text, width, 9.4), regular(9.4, body), 4.4);
      flow.y += 2;
    },
    estimate(entry) {
      const { title, subtitle, description } = linesOf(entry);
      return Math.max(5, title.length * 4.7) + subtitle.length * 4 + description.length * 4.2 + 7;
    },
    entry(entry, section) {
      const { title, titleRoom, subtitle, description } = linesOf(entry);
      pen.text(title, left, flow.y, bold(10.3, dark, titleRoom));
      pen.text(entry.period, right, flow.y, regular(8.1, muted), 'right');
      flow.y += title.length * 4.7;
      if (entry.subtitle) paragraph(subtitle, bold(8.8, accent, width), 4);
      if (entry.description) {
        flow.describe(description, entry, section, {
          ...{ x: left, step: 4.2, style: regular(9, body) },
          continued: { need: 6, size: 8.2 },
        });
        flow.y += 1;
      }
      flow.y += 4;
    },
    skills(names) {
      // Three long names would run off the page.
      const rows = inRows(names, 3).flatMap((row) => pen.wrap(row.join('  •  '), width, 9.1));
      paragraph(rows, regular(9.1, body), 4.6);
      flow.y += 2;
    },
    language(name, level) {
      pen.text(name, left, flow.y, bold(9.2, dark, width - pen.widthOf(level, 8.5) - 3));
      pen.text(level, right, flow.y, regular(8.5, muted), 'right');
      flow.y += 5.5;
    },
  });
}
