/**
 * Builds small landscapes as SVG data URLs and offers them with invented people as sample content.
 * The markup is percent-encoded because a bare `#` in a colour would begin the URL's fragment and
 * cut the picture off.
 */
const landscape = (sky: string, hill: string) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 300"><rect width="400" height="300" fill="${sky}"/><circle cx="290" cy="90" r="38" fill="#fff8"/><path d="M0 220 120 110l90 90 60-50 130 110v40H0z" fill="${hill}"/></svg>`,
  )}`;

export const pictures = [
  landscape('#7dd3fc', '#0369a1'),
  landscape('#fcd34d', '#9a3412'),
  landscape('#c4b5fd', '#4338ca'),
];
/**
 * Index 0 exists because the list above is a literal with three entries.
 */
export const picture = pictures[0]!;

/**
 * The last entry is far longer, to try out tight layouts.
 */
export const people = [
  { name: 'Giulia Ferri', text: 'Progettista meccanica a Bologna', online: true },
  { name: 'Marco Conti', text: 'Responsabile di produzione', online: false },
  {
    name: 'Maria Antonietta Della Valle Castiglione',
    text: 'Consulente del lavoro, formatrice e curatrice di percorsi di carriera',
    online: false,
  },
];
