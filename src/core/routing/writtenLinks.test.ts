/*
 * Tables of what people write in a form's link and phone fields, each with the address it has to
 * become, or null where nothing may be linked. `normalizeWebUrl` is checked alone, through
 * `linkAddress` for the names people have in networks, and together with `readableAddress`, whose
 * output must lead back to the same address. The phone cases cover where one number ends and the
 * next begins.
 */
import { expect, it } from 'vitest';
import { linkHostLabel, readableAddress } from './readableAddress.ts';
import { linkAddress, normalizeWebUrl, phoneLink } from './writtenLinks.ts';

it.each([
  ['forno.example', 'https://forno.example/'],
  ['www.forno.it/pane', 'https://www.forno.it/pane'],
  [' HTTP://Forno.Example/Pane ', 'http://forno.example/Pane'],
  ['javascript:alert(1)', null],
  ['forno.example:8080', null],
  ['https:forno.example', null],
  ['https://banca.example@forno.example', null],
  ['ferrerolegno', null],
  ['https://ferrerolegno/', null],
  ['www.ferrerolegno', null],
  ['@ferrerolegno', null],
  ['12.50', null],
  [' ', null],
])('links the website "%s" as %s', (written, link) => {
  expect(normalizeWebUrl(written)).toBe(link);
});

// "studio.it" is a name on Instagram, where names may hold dots, but a site on LinkedIn.
// "constructor" is a member that plain objects inherit: it must not pass for a network, so the
// text is read as a website and fails as a single word.
it.each([
  ['instagram', '@ferrerolegno', 'https://www.instagram.com/ferrerolegno'],
  ['instagram', ' ferrero.legno ', 'https://www.instagram.com/ferrero.legno'],
  ['instagram', 'instagram.com/ferrerolegno', 'https://instagram.com/ferrerolegno'],
  ['instagram', 'studio.it', 'https://www.instagram.com/studio.it'],
  ['instagram', 'www.studio.it', 'https://www.studio.it/'],
  ['instagram', 'instagram.com', 'https://instagram.com/'],
  ['linkedin', 'studio.it', 'https://studio.it/'],
  ['linkedin', 'ferrerolegno', 'https://www.linkedin.com/company/ferrerolegno'],
  ['tiktok', '@ferrerolegno', 'https://www.tiktok.com/@ferrerolegno'],
  ['facebook', 'www.facebook.com/ferrerolegno', 'https://www.facebook.com/ferrerolegno'],
  ['facebook', 'https://rete.example/legno', 'https://rete.example/legno'],
  ['facebook', 'javascript:alert(1)', null],
  ['facebook', 'Ferrero Legno', null],
  ['website', '@ferrerolegno', null],
  ['constructor', 'ferrerolegno', null],
])('of a company, links the %s "%s" as %s', (kind, written, link) => {
  expect(linkAddress(kind, written, 'company')).toBe(link);
});

// Accented letters are shown as written, while a host with a letter that passes for another, such
// as the dotless "ı" in "lınkedin", stays in its "xn--" form. "%20" and "%25" stay escaped.
it.each([
  ['www.caffè.it/menù?giorno=lunedì', 'https://www.caffè.it/menù?giorno=lunedì', 'caffè.it'],
  ['forno.it/a%20b', 'https://forno.it/a%20b', 'forno.it'],
  ['forno.it/100%25', 'https://forno.it/100%25', 'forno.it'],
  // Its first letter is Cyrillic.
  ['\u0430pple.com', 'https://xn--pple-43d.com/', 'xn--pple-43d.com'],
  ['inst\u0251gram.com', 'https://xn--instgram-yod.com/', 'xn--instgram-yod.com'],
  ['l\u0131nkedin.com', 'https://xn--lnkedin-rfb.com/', 'xn--lnkedin-rfb.com'],
  ['łódź.pl/Iași', 'https://łódź.pl/Iași', 'łódź.pl'],
])('shows the website "%s" as it was written', (written, readable, site) => {
  const address = normalizeWebUrl(written)!;
  expect(readableAddress(address)).toBe(readable);
  expect(linkHostLabel(address)).toBe(site);
  // Saving the readable form again must not change where the link leads.
  expect(normalizeWebUrl(readable)).toBe(address);
});

it('finds a person in the network where companies stand elsewhere', () => {
  expect(linkAddress('linkedin', 'sara-conti', 'worker')).toBe(
    'https://www.linkedin.com/in/sara-conti',
  );
});

// In "011/000142" the slash comes after three digits, too few for a number, so reading goes on;
// after nine it ends. With a mere blank the length decides: 011 000142 has 9 digits, and 10 more
// would exceed the 11 allowed. With +39 the limit is 13: 39 347 0001420 makes 12, and the 3 of
// "348" no longer fit.
it.each([
  ['011 000142 / 347 0001420', 'tel:011000142'],
  ['011/000142 - 347/0001420', 'tel:011000142'],
  ['011-000-142', 'tel:011000142'],
  ['+39 011 000142, +39 347 0001420', 'tel:+39011000142'],
  ['(+39) 347 000 14 20', 'tel:+393470001420'],
  ['tel. 011 000142 int. 12', 'tel:011000142'],
  ['1522', 'tel:1522'],
  ['011 000142 3470001420', 'tel:011000142'],
  ['+39 347 0001420 348 0001420', 'tel:+393470001420'],
  ['3470001420 • 3480001420', 'tel:3470001420'],
  ['chiedere in negozio', null],
])('dials "%s" by %s', (written, link) => {
  expect(phoneLink(written)).toBe(link);
});
