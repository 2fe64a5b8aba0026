import punycode from 'punycode/punycode.js';

/**
 * ASCII and the letters of European names. All others stay encoded, since they can pass for those of a
 * different site: so do, among the Latin ones, "ɑ", "ı" and "ĸ".
 */
const readableLetters = /^[!-~À-ÖØ-öø-įĴ-ķĹ-žȘ-ț]+$/u;

/** A safe address with the letters that people write: "https://www.caffè.it/menù". */
export function readableAddress(address: string): string {
  try {
    const { hostname, href } = new URL(address);
    const readable = decodeURI(href.replace(hostname, punycode.toUnicode(hostname)));
    const isSame = readableLetters.test(readable) && new URL(readable).href === href;
    return isSame ? readable : address;
  } catch {
    return address;
  }
}

/** The site alone, without its "www". */
export const linkHostLabel = (address: string) =>
  /^https?:\/\/(?:www\.)?([^/?#:]+)/.exec(readableAddress(address))?.[1] ?? address;
