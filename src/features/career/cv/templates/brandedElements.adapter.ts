/*
 * Provides the colours and the drawn pieces of the branded CV, from small marks and headings to
 * whole entries. The block makers wrap their texts at once and keep the lines, so the height is
 * known before the caller picks a place and calls draw. The size and width given to wrap have to
 * agree with those used in draw, or the counted lines would not be the ones that fit. A timeline
 * entry goes further and lets the caller limit its lines, so that it can be split over pages.
 */
import { productName, productSlogan } from '#core/release/product.ts';
import type { ExperienceItem } from '#features/worker-profile/page/profile.records.ts';
import type { CvProject, CvSkill } from './cv.records.ts';
import type { CvImage } from './cvImages.adapter.ts';
import { cvPeriodLabel, cvSkillLevel, joined, skillLabel, textOf } from './cvTexts.records.ts';
import { bold, type Pen, regular, white } from './pen.adapter.ts';

export const colors = {
  sky: [8, 147, 205],
  navy: [11, 37, 69],
  ink: [30, 41, 59],
  slate: [100, 116, 139],
  hairline: [226, 232, 240],
  ice: [240, 249, 255],
  mist: [224, 242, 254],
  pale: [186, 230, 253],
  bright: [125, 211, 252],
} as const;
const { sky, navy, ink, slate, hairline, mist, pale } = colors;

/** Something wrapped to a width, which is placed by its `height` before it is drawn. */
export interface Block {
  /**
   * What a caller reserves and compares with the page bottom before it draws.
   */
  height: number;
  /** Gives the height that it really took, where that differs. */
  draw(x: number, y: number): number | void;
}

export function star(pen: Pen, x: number, y: number, size: number): void {
  // Diagonal arms go 0.7 of the size each way, which makes them about as long as the upright ones:
  // 0.7 times the root of 2 is 0.99.
  const slant = 0.7 * size;
  const arms = [
    [0, size],
    [size, 0],
    [slant, slant],
    [-slant, slant],
  ] as const;
  for (const [dx, dy] of arms) pen.line(x - dx, y - dy, x + dx, y + dy, [sky, 0.45]);
}

export function logo(pen: Pen, x: number, y: number, kind: 'full' | 'compact'): void {
  // The badge side, the size of its letter and the size of the name change together. The slogan
  // has a fixed offset of 31 in the full form and does not follow the width of the name.
  const [side, initial, word] = kind === 'full' ? [8, 9, 10.5] : [6.5, 7.5, 8.5];
  const baseline = y + 0.64 * side;
  pen.box(x, y, side, side, { fill: sky, radius: 1.7 });
  pen.text(productName[0]!, x + side / 2, y + 0.72 * side, bold(initial, white), 'center');
  pen.text(productName, x + side + 3, baseline, bold(word, white));
  if (kind === 'full') pen.text(productSlogan, x + side + 31, baseline, regular(6.7, pale));
}

/**
 * Callers add this to their fit checks, so it must cover all that heading draws: the line lies at
 * 8, and 4 remain free below it.
 */
export const headingHeight = 12;

/** Gives the y at which the content starts. */
export function heading(pen: Pen, title: string, x: number, y: number, width: number): number {
  star(pen, x + 2, y + 4.2, 1.5);
  pen.text(title.toUpperCase(), x + 6, y + 5.5, bold(9, navy));
  pen.line(x, y + 8, x + width, y + 8, [mist, 0.45]);
  return y + headingHeight;
}

export function panel(pen: Pen, x: number, y: number, width: number, height: number): void {
  // The shadow goes first, slightly down and to the right, so the white panel covers all of it but
  // a thin edge.
  pen.box(x + 0.7, y + 0.9, width, height, { fill: [246, 248, 251], radius: 3 });
  pen.box(x, y, width, height, { fill: white, stroke: [[241, 245, 249], 0.25], radius: 3 });
}

export function skillRow(pen: Pen, skill: CvSkill, width: number): Block {
  // Keeps 14 free on the right, where the level label stands on the first line.
  const lines = pen.wrap(skillLabel(skill), width - 14, 7.1, 2);
  const { label, percentage } = cvSkillLevel(skill);
  // One line would need 3.4 + 5.2 = 8.6 and is raised to 9; two lines need 12.
  return {
    height: Math.max(9, lines.length * 3.4 + 5.2),
    draw(x, y) {
      pen.text(lines, x, y + 3.2, bold(7.1, ink, width - 14));
      pen.text(label, x + width, y + 3.2, bold(6.5, sky), 'right');
      const bar = y + lines.length * 3.4 + 1.2;
      // No percentage means a plain line, which differs from zero: zero draws the empty track
      // without a filled part.
      if (percentage === undefined) {
        pen.line(x, bar + 0.8, x + width, bar + 0.8, [mist, 0.35]);
        return;
      }
      pen.box(x, bar, width, 1.7, { fill: mist, radius: 0.85 });
      // At 60 percent and a width of 86 the filled part is 51.6 long.
      if (percentage) pen.box(x, bar, (width * percentage) / 100, 1.7, { fill: sky, radius: 0.85 });
    },
  };
}

type Compact = Record<'title' | 'subtitle' | 'meta', string> & { hasBullet?: boolean };

/** A school or a certificate. */
export function compactEntry(pen: Pen, entry: Compact, width: number): Block {
  // The bullet takes 5 from the left, and the wrapping width shrinks by the same amount to keep
  // the right edge.
  const indent = entry.hasBullet ? 5 : 0;
  const title = pen.wrap(entry.title, width - indent, 7.3);
  const subtitle = pen.wrap(entry.subtitle, width - indent, 6.4);
  return {
    height: Math.max(10, title.length * 3.4 + subtitle.length * 3 + (entry.meta ? 3.5 : 0) + 4),
    draw(x, y) {
      if (indent) pen.circle(x + 1.5, y + 2.3, 1.2, { fill: sky });
      pen.text(title, x + indent, y + 3.4, bold(7.3, navy, width - indent));
      let cursor = y + title.length * 3.4 + 3.8;
      // The cursor moves only for what is there, so without a subtitle the meta line comes up
      // directly below the title.
      if (entry.subtitle) {
        pen.text(subtitle.slice(0, 3), x + indent, cursor, regular(6.4, slate));
        cursor += Math.min(3, subtitle.length) * 3;
      }
      if (entry.meta) {
        pen.text(entry.meta, x + indent, cursor + 0.2, regular(6.1, slate));
        cursor += 3.2;
      }
      // Measured from the cursor, so it reflects the at most three subtitle lines drawn, with the
      // same minimum of 10 as height.
      return Math.max(10, cursor - y + 2);
    },
  };
}

/**
 * Used for the heights here and for counting how many lines fit on further pages, so both follow a
 * change.
 */
export const descriptionStep = 3.55;
export const descriptionStyle = regular(7.4, ink);

/**
 * The estimate counts every wrapped line, while draw shows at most two lines each of title and
 * company and maxLines of the description. The height taken can therefore be below the estimate
 * but not above it.
 */
export function timelineEntry(pen: Pen, item: ExperienceItem, width: number, isLast: boolean) {
  // Leaves 40 on the right for the period, which is drawn on the same line.
  const title = pen.wrap(textOf(item.title, 'Ruolo professionale'), width - 40, 9.1);
  const company = pen.wrap(joined([item.company, item.location]), width - 11, 7.2);
  const description = pen.wrap(textOf(item.description), width - 11, 7.4);
  // One title line, one company line and four of description give 4.1 + 3.4 + 14.2 + 8 = 29.7;
  // short entries are raised to 17.
  const heightOf = (titles: number, companies: number, lines: number) =>
    Math.max(17, titles * 4.1 + companies * 3.4 + lines * descriptionStep + 8);
  return {
    description,
    estimate: heightOf(title.length, company.length, description.length),
    /** Gives the height that it took. */
    draw(x: number, y: number, maxLines = Infinity): number {
      const [titles, companies] = [title.slice(0, 2), company.slice(0, 2)];
      const shown = description.slice(0, maxLines);
      const height = heightOf(titles.length, companies.length, shown.length);
      pen.circle(x + 2, y + 3, 1.7, { fill: sky });
      // Runs down to the end of this entry, where the next one starts, so the dots look connected.
      // The last entry has nothing to lead to.
      if (!isLast) pen.line(x + 2, y + 5, x + 2, y + height, [pale, 0.45]);
      pen.text(titles, x + 8, y + 4, bold(9.1, navy, width - 40));
      pen.text(cvPeriodLabel(item), x + width, y + 4, regular(6.7, slate), 'right');
      const cursor = y + titles.length * 4.1 + 4.2;
      pen.text(companies, x + 8, cursor, bold(7.2, sky, width - 11));
      pen.text(shown, x + 8, cursor + companies.length * 3.4 + 2, descriptionStyle);
      return height;
    },
  };
}

export type CoveredProject = CvProject & { cover: CvImage | undefined };

/**
 * Their ratio gives the full height of a cover from its width, so covers have to come in this
 * shape.
 */
export const coverPixels = { width: 900, height: 500 };

/** The box is flatter than the picture, which is cropped to it and not squeezed. */
function projectCover(pen: Pen, cover: CvImage | undefined, x: number, y: number, width: number) {
  const height = 21;
  pen.clip(x, y, width, height, 2, () => {
    if (cover) {
      // For a width of 54.5 the picture is about 30.3 high in a box of 21, so it starts about 4.6
      // above the box and loses equal parts at top and bottom.
      const whole = (width * coverPixels.height) / coverPixels.width;
      pen.image(cover, x, y + (height - whole) / 2, width, whole);
    } else {
      pen.box(x, y, width, height, { fill: navy });
      // Reaches past the top right corner, and the clip cuts it to the rounded box.
      pen.ellipse(x + width - 3, y + 3, (width + 2) / 3, 9, { fill: sky });
    }
  });
}

export function projectCard(pen: Pen, project: CoveredProject, width: number): Block {
  const title = pen.wrap(textOf(project.title, 'Progetto'), width - 8, 7.2, 2);
  const description = pen.wrap(textOf(project.description), width - 8, 6.3, 4);
  // Two title lines and four of description give 29 + 6.6 + 12 = 47.6, the cover included.
  const height = 29 + title.length * 3.3 + description.length * 3;
  return {
    height,
    draw(x, y) {
      pen.box(x, y, width, height, { fill: white, stroke: [hairline, 0.45], radius: 2.5 });
      projectCover(pen, project.cover, x + 1, y + 1, width - 2);
      pen.text(title, x + 4, y + 26, bold(7.2, navy, width - 8));
      pen.text(description, x + 4, y + 27 + title.length * 3.3, regular(6.3, slate));
    },
  };
}

/**
 * Needs at least one block: for an empty list the result is minus infinity, which would pass any
 * fit check.
 */
export const tallest = (blocks: readonly Block[]) => Math.max(...blocks.map((one) => one.height));
