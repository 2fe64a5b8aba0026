import punycode from 'punycode/punycode.js';

/** Letters of other alphabets stay encoded: they can pass for those of a different site. */
const readableLetters = /^[\p{Script=Latin}!-~]+$/u;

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
