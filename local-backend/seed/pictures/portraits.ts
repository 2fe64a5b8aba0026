/** Drawn people: flat shapes, two dots for eyes and a smile. Everything is in a square of 400. */
interface Look {
  skin: string;
  hair: string;
  /**
   * Tied to the keys of hairStyles, so a new style has to be drawn there before a look can name
   * it.
   */
  style: keyof typeof hairStyles;
  shirt: string;
  wall: string;
  /**
   * Order matters only among extras of the same layer: drawPortrait sorts them into those under
   * the head and those over the hair, and gives the beard a place of its own.
   */
  extras?: (keyof typeof extras)[];
}

/**
 * Hair masses shared by several styles. The keys are plain strings, so a mistyped one may pass the
 * compiler; hairStyles accepts undefined for the back layer and drawPortrait then leaves it out.
 */
const backs: Record<string, string> = {
  long: 'M112 195C100 82 300 82 288 195c2 60 14 100 2 138H110c-12-38 0-78 2-138Z',
  bob: 'M116 195C106 84 294 84 284 195c2 34 4 54-6 72H122c-10-18-8-38-6-72Z',
};

/** What lies behind the head, and what lies over the forehead. */
const hairStyles = {
  short: [
    '',
    'M128 186c-14-76 26-104 74-104s88 28 72 104c-4-24-10-38-20-48-34 8-76 6-104-4-12 12-18 30-22 52Z',
  ],
  parted: [
    '',
    'M127 190c-12-86 40-108 80-106 52 2 78 40 66 106-3-26-10-40-22-54-26 6-50-2-66-18-8 26-32 36-46 40-6 8-10 18-12 32Z',
  ],
  long: [backs.long, 'M127 190c-6-70 34-98 74-98s80 28 72 98c-6-30-26-52-62-64-18 26-60 34-84 64Z'],
  fringe: [
    backs.long,
    'M126 184c-4-70 36-94 74-94s78 24 74 94c-10-20-16-26-24-28-32 6-68 6-100 0-8 2-14 8-24 28Z',
  ],
  bob: [backs.bob, 'M127 188c-6-70 34-98 74-98s80 28 72 98c-8-34-34-54-84-62-14 24-44 34-62 62Z'],
  bun: [
    'M160 74a40 36 0 1 1 80 0a40 36 0 1 1-80 0Z',
    'M127 188c-8-72 34-100 73-100s81 28 73 100c-8-36-32-56-73-58-41 2-65 22-73 58Z',
  ],
  curly: [
    'M120 150a30 30 0 0 1 14-44a34 34 0 0 1 40-26a34 34 0 0 1 52-2a34 34 0 0 1 42 28a32 32 0 0 1 14 46a30 30 0 0 1-2 44H120a30 30 0 0 1 0-46Z',
    'M132 156c0-84 136-84 136 0ZM128 172a22 22 0 0 1 10-32a24 24 0 0 1 34-18a24 24 0 0 1 44-4a24 24 0 0 1 38 16a22 22 0 0 1 18 38c-10-12-20-20-32-22-28 6-54 4-80 0-14 2-24 10-32 22Z',
  ],
  shaved: [
    '',
    'M129 178c-10-66 30-92 71-92s81 26 71 92c-4-18-10-30-18-38-32-10-74-10-106 0-8 8-14 20-18 38Z',
  ],
  scarf: [
    'M110 200C96 74 304 74 290 200c0 50 22 74 26 118H84c4-44 26-68 26-118Z',
    'M126 206C112 92 288 92 274 206c-4-40-22-74-74-76-52 2-70 36-74 76Z',
  ],
} satisfies Record<string, [string | undefined, string]>;

/**
 * An open stroke with round ends and no fill. The tag has to end in '/>', because drawPortrait
 * replaces that ending to add an opacity to the nose.
 */
export const line = (d: string, colour: string, width = 5) =>
  `<path d="${d}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`;
/**
 * A filled path. The last argument is pasted in as raw attributes, for instance an opacity or a
 * fill rule.
 */
export const shape = (d: string, colour: string, more = '') =>
  `<path d="${d}" fill="${colour}" ${more}/>`;

/**
 * Every entry is called with the whole look, though only the beard reads it; the others ignore the
 * argument and use fixed colours. Coordinates are absolute in the square of 400, so the pieces fit
 * this one head and can't be moved by themselves.
 */
const extras = {
  beard: ({ hair }: Look) =>
    shape(
      'M130 200c0 62 30 84 70 84s70-22 70-84c-6 16-16 24-30 24-24-10-56-10-80 0-14 0-24-8-30-24Z',
      hair,
    ),
  // Each lens is two half arcs of radius 22. Starting at x 154 and 202 puts the centres at 176 and
  // 224, height 196, exactly on the eyes of drawPortrait: move one and the other must follow.
  glasses: () =>
    line(
      'M154 196a22 22 0 1 0 44 0a22 22 0 1 0-44 0M202 196a22 22 0 1 0 44 0a22 22 0 1 0-44 0M198 192h4M154 192l-24-6M246 192l24-6',
      '#334155',
      4,
    ),
  // Starts at 306 and falls by 94, which is the lower edge of the square at 400.
  apron: () => shape('M150 306l-18 94h136l-18-94c-30 14-70 14-100 0Z', '#F8FAFC', 'opacity=".9"'),
  collar: () => shape('M164 292l36 34 36-34 18 12-34 46-20-16-20 16-34-46Z', '#F8FAFC'),
  zip: () => line('M200 318v82', '#F8FAFC', 4) + line('M160 300c14 16 66 16 80 0', '#F8FAFC', 6),
  earrings: () =>
    '<circle cx="127" cy="226" r="5" fill="#FBBF24"/><circle cx="273" cy="226" r="5" fill="#FBBF24"/>',
  toque: () =>
    shape('M138 116c-40-10-34-70 12-66 14-32 86-32 100 0 46-4 52 56 12 66l-2 24H140Z', '#F8FAFC') +
    line('M144 120h112', '#CBD5E1', 4),
  // The shell is 156 wide and the brim 180, so the brim, drawn second, covers the shell's lower
  // edge and stands out on both sides.
  helmet: () =>
    shape('M122 134c0-60 40-86 78-86s78 26 78 86Z', '#F59E0B') +
    shape('M110 130h180c6 0 6 16 0 16H110c-6 0-6-16 0-16Z', '#D97706') +
    line('M200 50v70', '#D97706', 8),
  beanie: () =>
    shape('M124 138c-4-62 36-92 76-92s80 30 76 92Z', '#DC2626') +
    shape('M118 126h164c8 0 8 28 0 28H118c-8 0-8-28 0-28Z', '#B91C1C'),
};

/**
 * The key becomes the file name, as in 'giulia.png'. These are the same twelve words as the logins
 * in people.ts, so a new person there needs an entry here to have a portrait.
 */
export const portraits: Record<string, Look> = {
  giulia: {
    skin: '#F3C9A8',
    hair: '#7C3F1D',
    style: 'bun',
    shirt: '#0F766E',
    wall: '#CFEAE4',
    extras: ['apron'],
  },
  marco: {
    skin: '#EDBE98',
    hair: '#3B2A20',
    style: 'parted',
    shirt: '#1D4ED8',
    wall: '#D8E5FB',
    extras: ['beard', 'collar'],
  },
  sara: {
    skin: '#F6D3B8',
    hair: '#C2872F',
    style: 'bob',
    shirt: '#F8FAFC',
    wall: '#FCE3CF',
    extras: ['toque'],
  },
  admin: {
    skin: '#F0C6A6',
    hair: '#8A94A3',
    style: 'fringe',
    shirt: '#334155',
    wall: '#E2E8F0',
    extras: ['glasses', 'collar'],
  },
  ahmed: {
    skin: '#C98F63',
    hair: '#1F1A17',
    style: 'short',
    shirt: '#EA580C',
    wall: '#FDEBC8',
    extras: ['helmet'],
  },
  chiara: {
    skin: '#F7D6C1',
    hair: '#A63A22',
    style: 'long',
    shirt: '#7C3AED',
    wall: '#EBE2FB',
    extras: ['earrings'],
  },
  davide: {
    skin: '#E8B58C',
    hair: '#2A211C',
    style: 'curly',
    shirt: '#DC2626',
    wall: '#FBE0DC',
    extras: ['apron'],
  },
  elena: {
    skin: '#F2CBB0',
    hair: '#4A2C1A',
    style: 'long',
    shirt: '#0E7490',
    wall: '#D3EEF4',
    extras: ['zip'],
  },
  luca: {
    skin: '#E3AC80',
    hair: '#201A17',
    style: 'shaved',
    shirt: '#111827',
    wall: '#F4E7C5',
    extras: ['beard', 'glasses'],
  },
  irina: { skin: '#F9DCC8', hair: '#E0B354', style: 'fringe', shirt: '#DB2777', wall: '#FBE1EE' },
  tommaso: {
    skin: '#EBB893',
    hair: '#6B4423',
    style: 'short',
    shirt: '#15803D',
    wall: '#DBF0DF',
    extras: ['beard', 'beanie', 'zip'],
  },
  nadia: {
    skin: '#C4895F',
    hair: '#1C1512',
    style: 'curly',
    shirt: '#CA8A04',
    wall: '#E6F0CD',
    extras: ['earrings'],
  },
};

/**
 * Paints from back to front, since in SVG what comes later covers what came before: wall, back
 * hair, shirt, neck, things worn on the shirt, ears, face, beard, eyes, mouth, front hair, and
 * last whatever goes over the hair. Moving a line in the template changes what hides what; the
 * beard, for example, precedes the mouth so that the smile stays visible.
 */
export function drawPortrait(look: Look): string {
  // The look's extras are renamed because the map of drawings with the same name is still needed
  // below. A look without extras gets an empty list.
  const { skin, hair, style, shirt, wall, extras: added = [] } = look;
  const [back, front] = hairStyles[style];
  const shade = 'opacity=".12"';
  // Worn on the shirt, so drawn before the head. An extra missing from this set lands on top of
  // the hair, which suits hats, glasses and earrings; new clothing has to be added here.
  const below = new Set(['apron', 'collar', 'zip']);
  const draw = (name: keyof typeof extras) => extras[name](look);
  // The brows take the hair colour, except for the exact value '#E0B354', which gets a darker
  // tone. Changing that blond in a look without changing it here too loses the exception.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 400">
    <rect width="400" height="400" fill="${wall}"/>
    <circle cx="200" cy="190" r="168" fill="#fff" opacity=".45"/>
    ${back ? shape(back, hair) : ''}
    ${shape('M48 400c0-84 68-112 152-112s152 28 152 112Z', shirt)}
    ${shape('M170 236h60v54c0 36-60 36-60 0Z', skin)}
    ${shape('M170 250c16 20 44 20 60 0v14c-16 18-44 18-60 0Z', '#7C2D12', shade)}
    ${added
      .filter((name) => below.has(name))
      .map(draw)
      .join('')}
    <circle cx="129" cy="202" r="15" fill="${skin}"/><circle cx="271" cy="202" r="15" fill="${skin}"/>
    ${shape('M130 178c0-54 30-82 70-82s70 28 70 82c0 58-30 94-70 94s-70-36-70-94Z', skin)}
    <g fill="#F87171" opacity=".28"><circle cx="152" cy="222" r="13"/><circle cx="248" cy="222" r="13"/></g>
    ${added.includes('beard') ? extras.beard(look) : ''}
    <g fill="#1F2937"><ellipse cx="176" cy="196" rx="6.5" ry="8"/><ellipse cx="224" cy="196" rx="6.5" ry="8"/></g>
    <g fill="#fff"><circle cx="178" cy="193" r="2.2"/><circle cx="226" cy="193" r="2.2"/></g>
    ${line('M164 174q12-8 24-2M212 172q12-6 24 2', hair === '#E0B354' ? '#A97C2B' : hair, 5)}
    ${line('M200 204q6 10-2 13', '#7C2D12', 3).replace('/>', ' opacity=".35"/>')}
    ${shape('M178 234q22 26 44 0q-22 8-44 0Z', '#fff')}
    ${line('M178 234q22 24 44 0', '#9F3A2E', 4)}
    ${shape(front, hair)}
    ${added
      .filter((name) => !below.has(name) && name !== 'beard')
      .map(draw)
      .join('')}
  </svg>`;
}
