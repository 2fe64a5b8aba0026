import { type CvConfig, type CvProfile, type CvSection, listOf, type Rgb } from './cv.records.ts';
import type { CvImage } from './cvImages.adapter.ts';
import {
  cvDateLabel,
  cvPeriodLabel,
  cvSkillNames,
  goalsOf,
  issueLabel,
  joined,
  nameOf,
  textOf,
} from './cvTexts.records.ts';
import { bold, bottom, type Pen, regular, type Style } from './pen.adapter.ts';

/* What the classic and the European template share: one flow from the first page to the last. */

export type CvEntry = Record<'title' | 'subtitle' | 'period' | 'description', string>;

interface Frame {
  left: number;
  right: number;
  palette: Record<'dark' | 'muted' | 'line', Rgb>;
  /** At the right of the running header. */
  caption: readonly [text: string, size: number];
  drawPage?(): void;
  drawHeading(title: string, y: number): void;
}

interface Description {
  x: number;
  step: number;
  style: Style;
  /** On a further page: the room that the heading needs below it, and the size of the label. */
  continued: { need: number; size: number };
}

export function createFlow(pen: Pen, profile: CvProfile, frame: Frame) {
  const { left, right, palette, caption } = frame;
  const flow = {
    y: 18,
    newPage(): void {
      pen.doc.addPage();
      frame.drawPage?.();
      const room = right - left - pen.widthOf(...caption) - 5;
      pen.text(nameOf(profile, 'Curriculum'), left, 13, bold(8.5, palette.dark, room));
      pen.text(caption[0], right, 13, regular(caption[1], palette.muted), 'right');
      pen.line(left, 16, right, 16, [palette.line, 0.25]);
      flow.y = 22;
    },
    ensure(height: number): void {
      if (flow.y + height > bottom) flow.newPage();
    },
    /** `need` is the height of what follows, so that no heading ends a page. */
    heading(title: string, need: number): void {
      flow.ensure(15 + need);
      frame.drawHeading(title.toUpperCase(), flow.y + 3);
      flow.y += 15;
    },
    describe(lines: readonly string[], entry: CvEntry, section: string, look: Description): void {
      flow.y += 1;
      for (const line of lines) {
        if (flow.y + look.step > bottom) {
          flow.newPage();
          flow.heading(`${section} · continua`, look.continued.need);
          const label = `${entry.title} · continua`.trim();
          pen.text(label, look.x, flow.y, bold(look.continued.size, palette.muted));
          flow.y += 5;
        }
        pen.text(line, look.x, flow.y, look.style);
        flow.y += look.step;
      }
    },
    photo(data: CvImage, x: number): void {
      const isDrawn = data && pen.image(data, x, 15, 18, 23);
      if (isDrawn) pen.box(x, 15, 18, 23, { stroke: [palette.line, 0.3] });
    },
  };
  return flow;
}
export type Flow = ReturnType<typeof createFlow>;

/** How a template draws each kind of section below its heading. */
export interface Sections {
  titles: Record<CvSection, string>;
  /** The room below the headings of skills and languages. */
  listNeed: number;
  /** That of the part which stays on one page. */
  proseNeed(text: string): number;
  prose(text: string, label: string): void;
  estimate(entry: CvEntry): number;
  entry(entry: CvEntry, section: string): void;
  skills(names: readonly string[]): void;
  language(name: string, level: string): void;
}

/** Below a heading. Taller entries fit no page, and start where they are. */
export const tallestKept = 244;
const leastStart = 30;

export function drawSections(flow: Flow, profile: CvProfile, config: CvConfig, draw: Sections) {
  const { titles, listNeed } = draw;
  function begins(key: CvSection, content: { length: number }, need: number): boolean {
    const isDrawn = config.sections.includes(key) && content.length > 0;
    if (isDrawn) flow.heading(titles[key], need);
    return isDrawn;
  }
  function entries(key: keyof typeof lists): void {
    const all = lists[key];
    const shown = all.filter((one) => one.title || one.subtitle || one.description);
    const needOf = (entry: CvEntry) => {
      const height = draw.estimate(entry);
      return height < tallestKept ? height : leastStart;
    };
    if (!shown[0] || !begins(key, shown, needOf(shown[0]))) return;
    for (const entry of shown) {
      flow.ensure(needOf(entry));
      draw.entry(entry, titles[key]);
    }
  }
  const lists = cvEntries(profile);
  const [bio, goals] = [textOf(profile.bio), goalsOf(profile, '\n')];
  const [skills, languages] = [cvSkillNames(profile), listOf(profile.languages)];

  if (begins('summary', bio, draw.proseNeed(bio))) draw.prose(bio, 'Sintesi');
  if (begins('goals', goals, draw.proseNeed(goals))) draw.prose(goals, 'Obiettivo');
  entries('experience');
  entries('education');
  if (begins('skills', skills, listNeed)) draw.skills(skills);
  if (begins('languages', languages, listNeed)) {
    for (const { name, level } of languages) {
      flow.ensure(6);
      draw.language(textOf(name, 'Lingua'), textOf(level));
    }
    flow.y += 1;
  }
  entries('certifications');
  entries('portfolio');
}

const cvEntries = (profile: CvProfile) => ({
  experience: listOf(profile.work_experiences).map((item) => ({
    title: textOf(item.title),
    subtitle: joined([item.company, item.location]),
    period: cvPeriodLabel(item),
    description: textOf(item.description),
  })),
  education: listOf(profile.education).map((item) => ({
    title: textOf(item.title, item.degree),
    subtitle: joined([item.school || item.institution, item.location]),
    period: cvPeriodLabel(item),
    description: textOf(item.description),
  })),
  certifications: listOf(profile.certifications).map((item) => ({
    title: textOf(item.title),
    subtitle: textOf(item.issuer),
    period: joined([
      issueLabel(item),
      item.expiry_date && `Scadenza ${cvDateLabel(item.expiry_date)}`,
    ]),
    description: textOf(item.credential_id && `ID credenziale: ${item.credential_id}`),
  })),
  portfolio: listOf(profile.portfolio_items).map((item) => ({
    title: textOf(item.title),
    subtitle: joined([item.role, item.client]),
    period: cvDateLabel(item.date),
    description: textOf(item.description),
  })),
});
