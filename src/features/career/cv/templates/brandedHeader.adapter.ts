import { productName } from '#core/release/product.ts';
import { colors, logo, panel, star } from './brandedElements.adapter.ts';
import { type CvConfig, type CvProfile, listOf } from './cv.records.ts';
import type { CvImage } from './cvImages.adapter.ts';
import {
  buildCvContactItems,
  cvSkillEntries,
  jobTitleOf,
  nameOf,
  textOf,
} from './cvTexts.records.ts';
import { bold, flowContacts, type Pen, regular, white } from './pen.adapter.ts';

const { sky, navy, slate, hairline, ice, mist, pale, bright } = colors;

export function headerBand(pen: Pen, profile: CvProfile, config: CvConfig, photo: CvImage) {
  pen.box(0, 0, 210, 82, { fill: navy });
  pen.ellipse(190, 11, 52, 39, { fill: [10, 69, 108] });
  pen.ellipse(205, 51, 58, 35, { fill: [18, 91, 125] });
  pen.ellipse(216, 76, 44, 21, { fill: [35, 118, 154] });
  logo(pen, 10.5, 8, 'full');

  if (photo) {
    pen.clip(12, 29, 40, 40, 20, () => pen.image(photo, 12, 29, 40, 40));
    pen.circle(32, 49, 20.8, { stroke: [bright, 1.35] });
    pen.circle(32, 49, 22, { stroke: [white, 0.9] });
  } else {
    const [initial = ''] = (nameOf(profile, '') || productName).normalize();
    pen.circle(32, 49, 20, { fill: ice });
    pen.text(initial, 32, 54, bold(24, sky), 'center');
  }

  const [x, width] = [61, 136];
  const name = pen.wrapWhole(nameOf(profile, 'Nome e cognome'), width, 21, 2);
  pen.text(name.lines, x, 31, bold(name.size, white, width));
  let y = 32 + name.lines.length * 7.7;
  const jobTitle = pen.wrap(jobTitleOf(profile), width, 10.5, 2);
  pen.text(jobTitle, x, y, bold(10.5, bright, width));
  y = flowContacts(pen, buildCvContactItems(profile, config), {
    ...{ x, y: y + jobTitle.length * 4.6 + 1, width, style: regular(7, hairline), rowGap: 4 },
    bullet: { color: bright, at: 1, room: 3.2 },
  });

  const introduction = config.sections.includes('summary')
    ? profile.bio
    : config.sections.includes('goals') && profile.career_goals?.value_proposition;
  if (y >= 73) return;
  const lines = Math.min(3, Math.max(1, Math.floor((76 - y) / 3.7)));
  pen.text(pen.wrap(textOf(introduction), width, 7.4, lines), x, y, regular(7.4, hairline));
}

/** They count the whole profile, whichever sections are drawn. Gives the y of the two columns. */
export function keyFigures(pen: Pen, profile: CvProfile): number {
  const years = Number(profile.experience_years);
  const figures = [
    years > 0
      ? { value: `${Math.round(years)}+`, label: 'Anni di esperienza' }
      : { value: listOf(profile.work_experiences).length, label: 'Esperienze' },
    { value: cvSkillEntries(profile).length, label: 'Competenze' },
    { value: listOf(profile.portfolio_items).length, label: 'Progetti' },
    { value: listOf(profile.certifications).length, label: 'Certificazioni' },
  ].filter(({ value }) => value);

  const [width, gap] = [44.5, 3.5];
  const first = 105 - (figures.length * (width + gap) - gap) / 2;
  for (const [at, { value, label }] of figures.entries()) {
    const x = first + at * (width + gap);
    panel(pen, x, 86, width, 20);
    pen.circle(x + 7.2, 95, 4.4, { fill: mist });
    star(pen, x + 7.2, 95, 1.35);
    pen.text(String(value), x + 13.8, 94.4, bold(9.3, sky));
    pen.text(pen.wrap(label, width - 17, 6.2, 2), x + 13.8, 99.2, regular(6.2, slate));
  }
  return figures.length > 0 ? 113 : 91;
}

export function continuationBand(pen: Pen, profile: CvProfile): void {
  pen.box(0, 0, 210, 24, { fill: navy });
  pen.box(0, 21.5, 210, 2.5, { fill: sky });
  logo(pen, 15, 7, 'compact');
  const name = pen.wrapWhole(nameOf(profile, 'Curriculum'), 100, 11.5, 1);
  pen.text(name.lines, 195, 10.8, bold(name.size, white, 100), 'right');
  pen.text(pen.wrap(jobTitleOf(profile), 100, 7.2, 1), 195, 16, regular(7.2, pale), 'right');
}
