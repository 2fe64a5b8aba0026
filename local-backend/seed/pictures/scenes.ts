/*
 * Draws the wide covers and the company logos as SVG text. A cover names a scene and five colours;
 * drawCover paints sky and sun from the first two, then hands the scene a function that turns an
 * index into a colour, so one landscape serves many palettes. Scenes return layers joined from far
 * to near and know nothing of actual colours, apart from a few fixed ones such as snow and sails.
 * Variation comes from arithmetic on the index and not from chance, so drawing again gives the
 * same picture.
 */
import { line, many, shape } from './sceneKit.ts';

/** Places in flat layers, 1200 by 480, from the sky down. */
type Scene = (ink: (shade: number) => string) => string;

/**
 * A rolling edge across the full width, closed down to 480 so that it can be filled. For wave(300,
 * 34, 3) the step is 400 and the path runs through 0,266, then 400,334, then 800,266, then
 * 1200,334. An offset of 1 swaps crests and troughs, which keeps two layers from running in
 * parallel.
 */
const wave = (y: number, rise: number, steps: number, offset = 0) => {
  const step = 1200 / steps;
  const points = Array.from({ length: steps + 1 }, (_, i) => {
    const up = (i + offset) % 2 === 0 ? -rise : rise;
    // The control point sits half a step back at the same height as the point it leads to, so the
    // curve arrives level, and the S command mirrors it to leave just as smoothly.
    return `${i ? 'S' : 'M'}${i ? `${step * (i - 0.5)} ${y + up}, ` : ''}${step * i} ${y + up}`;
  });
  return `${points.join(' ')}V480H0Z`;
};

/**
 * The satisfies clause keeps the exact keys, from which Cover takes its allowed scene names.
 */
const scenes = {
  // The rows start 150 apart at the lower edge and end 90 apart higher up, which gives them depth.
  hills: (ink) =>
    shape(wave(300, 34, 3), ink(2)) +
    shape(wave(350, 26, 4, 1), ink(3)) +
    many(9, (i) =>
      line(`M${i * 150 - 60} 480Q${i * 110 + 130} 410 ${i * 90 + 240} 372`, ink(2), 7),
    ) +
    many(7, (i) => shape(`M${700 + i * 34} 300q10-${50 + (i % 3) * 14} 20 0Z`, ink(4))),
  // The snow starts at the two summits of the ridge, 230,130 and 560,90. Move a summit and its cap
  // has to move along.
  mountains: (ink) =>
    shape('M-60 480L230 130l150 170L560 90l230 250 130-130 340 270Z', ink(2)) +
    shape('M230 130l52 60-34 22-26-16-38 22ZM560 90l66 72-40 26-28-22-46 26Z', '#F8FAFC') +
    shape(wave(400, 24, 3, 1), ink(3)) +
    many(16, (i) => {
      // Four heights in turn: 66, 78, 90 and 102.
      const height = 66 + (i % 4) * 12;
      return shape(`M${i * 78 + (i % 3) * 12} 432l20-${height} 20 ${height}Z`, ink(4));
    }),
  sea: (ink) =>
    shape('M0 300H1200V480H0Z', ink(2)) +
    shape('M760 300c60-70 130-84 200-60 80-40 160-10 240 10v50Z', ink(3)) +
    many(8, (i) =>
      line(`M${i * 160 + (i % 2) * 50} ${340 + (i % 3) * 42}q28-12 56 0t56 0`, '#F8FAFC', 4),
    ) +
    shape('M300 330h150l-26 34h-98Z', ink(4)) +
    shape('M372 322V200l70 118Z', '#F8FAFC') +
    shape('M364 322V224l-48 94Z', '#F1F5F9'),
  city: (ink) =>
    many(17, (i) => {
      // Runs from 90 to 199 in a sequence that looks irregular: 90, 143, 196, 139. The roof is at
      // 390 minus the height and the wall is 90 longer than it, so every house ends at 480.
      const height = 90 + ((i * 53) % 110);
      const x = i * 74 - 20;
      const windows = many(3, (w) => `M${x + 16 + w * 18} ${408 - height}v14`);
      return (
        shape(`M${x} ${390 - height}h70v${height + 90}h-70Z`, ink(2 + (i % 3))) +
        line(windows, '#FEF3C7', 7)
      );
    }) +
    shape('M560 250a60 60 0 0 1 120 0v180H560ZM612 150h16v46h-16Z', ink(4)) +
    shape('M0 420H1200V480H0Z', ink(4)),
  // Each opening is a dark arch 108 wide with a paler one of 84 inside it, set in by 12 on both
  // sides; the rim that remains looks like the thickness of the wall.
  arches: (ink) =>
    shape('M0 190H1200V480H0Z', ink(2)) +
    shape('M0 176h1200v22H0Z', ink(4)) +
    many(8, (i) => shape(`M${i * 156 + 6} 480V310a54 54 0 0 1 108 0v170Z`, ink(4))) +
    many(8, (i) => shape(`M${i * 156 + 18} 480V314a42 42 0 0 1 84 0v166Z`, ink(1))),
  // Boards 50 high every 54 cover the whole picture, so sky and sun show only through the gaps of
  // 4.
  workshop: (ink) =>
    many(9, (i) => shape(`M0 ${i * 54}h1200v50H0Z`, ink(1 + (i % 2)))) +
    many(6, (i) => line(`M${i * 210 + 40} ${70 + (i % 4) * 108}q40-16 80 0t80 0`, ink(3), 4)) +
    shape('M140 380h920v28H140ZM200 408h34v72h-34ZM966 408h34v72h-34Z', ink(4)) +
    shape('M420 380v-46h60v-20h90v20h60v46Z', ink(3)) +
    line('M720 372l150-96', ink(4), 14) +
    shape('M850 262l40 8 4 40-30-16Z', '#CBD5E1'),
} satisfies Record<string, Scene>;

interface Cover {
  scene: keyof typeof scenes;
  /** Sky, two to four shades of the land, from far to near. */
  inks: [string, string, string, string, string];
}

/**
 * Keyed by the logins and company aliases of people.ts, and written as the key plus '.cover.png'.
 * The fifth colour is the nearest and the darkest accent in the scenes.
 */
export const covers: Record<string, Cover> = {
  giulia: { scene: 'workshop', inks: ['#F5D9B8', '#E9BF8F', '#DDAD78', '#C08552', '#7C4A27'] },
  marco: { scene: 'city', inks: ['#DCEBFB', '#BFD9F5', '#93B7DF', '#6B95C6', '#3F6B9F'] },
  sara: { scene: 'arches', inks: ['#FDE7D3', '#FFF3E6', '#E9A178', '#C97B52', '#A6583A'] },
  admin: { scene: 'city', inks: ['#E5E7F5', '#C9CEE8', '#A3ABD3', '#7F88BA', '#4C5590'] },
  ahmed: { scene: 'sea', inks: ['#FDF0CF', '#FBE0A0', '#5FB3C9', '#7FA878', '#B4533A'] },
  chiara: { scene: 'arches', inks: ['#EFE6FB', '#F8F3FE', '#D9B99B', '#B9926F', '#8F6A4C'] },
  davide: { scene: 'mountains', inks: ['#FBDDD3', '#F6BFAE', '#9C7F96', '#6F7FA8', '#46598A'] },
  elena: { scene: 'hills', inks: ['#D6F0F5', '#B3E0EA', '#8CCBB5', '#5FAE95', '#3B8070'] },
  luca: { scene: 'sea', inks: ['#FFDFC2', '#FFC79A', '#4E8FB0', '#A58A5A', '#6C4A3A'] },
  irina: { scene: 'city', inks: ['#FCE3F0', '#F6C4DC', '#D796BC', '#B46F9D', '#7F4673'] },
  tommaso: { scene: 'mountains', inks: ['#DDF1FA', '#BDE2F3', '#8FA9BC', '#5E8F78', '#356650'] },
  nadia: { scene: 'hills', inks: ['#FFF1CC', '#FBE09A', '#C5CC7B', '#98AE57', '#66803A'] },
  ferrerolegno: {
    scene: 'workshop',
    inks: ['#F0D2A8', '#E3B580', '#D6A269', '#A96F3F', '#5F3A20'],
  },
  fornovesuvio: {
    scene: 'mountains',
    inks: ['#FFE5CC', '#FFD0A6', '#B36A57', '#D98E5F', '#8C4534'],
  },
  solediponente: { scene: 'sea', inks: ['#FFF4C9', '#FFE38A', '#4FAFD0', '#86B36B', '#D97706'] },
  'casa-adige': { scene: 'arches', inks: ['#DFF3EE', '#F1FAF7', '#E5B59A', '#C48E75', '#94614F'] },
  vignedisanluri: { scene: 'hills', inks: ['#FBE3D8', '#F5C6B3', '#B9B36B', '#8C9A4A', '#6B3B54'] },
};

/**
 * Sky and sun go first so that the land can cover them. Index 4 is the highest the palette holds;
 * a scene asking for more would get the word undefined as its colour, since the exclamation mark
 * only quiets the compiler.
 */
export function drawCover({ scene, inks }: Cover): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1200 480">
    <rect width="1200" height="480" fill="${inks[0]}"/>
    <circle cx="930" cy="130" r="62" fill="${inks[1]}"/>
    ${scenes[scene]((shade) => inks[shade]!)}
  </svg>`;
}

/** The marks of the demo companies: white shapes on one colour, in a square of 400. */
export const logos: Record<string, [string, string]> = {
  ferrerolegno: ['#8A5A33', 'M200 60l86 118h-44l60 82h-76v80h-52v-80H98l60-82h-44Z'],
  fornovesuvio: [
    '#C2410C',
    'M206 56c14 60 92 92 92 182a98 98 0 0 1-196 0c0-46 26-70 44-100 4 26 14 38 28 46 0-52 10-94 32-128Zm-4 164c-22 26-42 40-42 66a42 42 0 0 0 84 0c0-26-28-40-42-66Z',
  ],
  solediponente: [
    '#D97706',
    'M98 254a102 102 0 0 1 204 0ZM60 276h280v20H60ZM98 314h204v20H98ZM190 66h20v54h-20ZM84 116l14-14 38 38-14 14ZM302 102l14 14-38 38-14-14Z',
  ],
  'casa-adige': [
    '#0F766E',
    'M200 72l136 118h-34v134H98V190H64Zm0 212c52-34 62-54 62-74 0-34-46-42-62-10-16-32-62-24-62 10 0 20 10 40 62 74Z',
  ],
  vignedisanluri: [
    '#7E2A53',
    'M204 60c40-20 72-10 90 14-30 22-62 22-84 6v30h-16V64ZM118 150a36 36 0 1 0 72 0a36 36 0 1 0-72 0M210 150a36 36 0 1 0 72 0a36 36 0 1 0-72 0M164 214a36 36 0 1 0 72 0a36 36 0 1 0-72 0M88 214a36 36 0 1 0 72 0a36 36 0 1 0-72 0M240 214a36 36 0 1 0 72 0a36 36 0 1 0-72 0M126 278a36 36 0 1 0 72 0a36 36 0 1 0-72 0M202 278a36 36 0 1 0 72 0a36 36 0 1 0-72 0M164 338a34 34 0 1 0 72 0a34 34 0 1 0-72 0',
  ],
};

/**
 * With the even-odd rule a shape inside another becomes a hole showing the background, like the
 * heart in the house of 'casa-adige'. Parts of a mark that overlap would cut each other out in the
 * same way.
 */
export const drawLogo = ([colour, mark]: [string, string]): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 400">
    <rect width="400" height="400" fill="${colour}"/>${shape(mark, '#fff', 'fill-rule="evenodd"')}</svg>`;
