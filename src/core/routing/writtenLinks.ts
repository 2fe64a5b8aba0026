/** Digits that a number has at least when it can be called from anywhere in Italy. */
const shortestNumber = 6;
const numberEnds = /[/,;|+&•·\n]|\s[-–—]\s|\p{L}+/u;

function longestNumber(text: string): number {
  if (/^\D*\+\s*39/.test(text)) return 13;
  return /^\D*(?:\+|00)/.test(text) ? 15 : 11;
}

/**
 * Dials what somebody wrote as a phone number. Of several only the first: "011 000142 / 347 0001420"
 * would reach nobody as one. The slash of "011/000142" ends no number yet. Null where there is none.
 */
export function phoneLink(written: string | null | undefined): string | null {
  const text = written?.trim() ?? '';
  const longest = longestNumber(text);
  let digits = '';
  for (const piece of text.split(numberEnds)) {
    // Between two numbers there may be a mere blank, as within one.
    for (const group of piece.match(/\d+/g) ?? []) {
      if (digits.length >= shortestNumber && digits.length + group.length > longest) break;
      digits += group;
    }
    if (digits.replace(/^(?:00)?39/, '').length >= shortestNumber) break;
  }
  const isInternational = /^[^\d+]*\+/.test(text);
  return digits ? `tel:${isInternational ? '+' : ''}${digits}` : null;
}

/** Escaped, so that an address can bring no text of its own and no hidden recipients. */
export const mailLink = (address: string) =>
  `mailto:${encodeURIComponent(address).replace('%40', '@')}`;

/** A website as people write it, as an address that is safe to link; else null. */
export function normalizeWebUrl(value: string | null | undefined): string | null {
  const text = value?.trim();
  if (!text) return null;
  const isWeb = /^https?:\/\//i.test(text);
  if (!isWeb && /^[a-z][a-z0-9+.-]*:/i.test(text)) return null;
  const url = URL.parse(isWeb ? text : `https://${text}`);
  if (!url || url.username || url.password) return null;
  // A single word is a name that somebody has elsewhere, never a site.
  return /[^.]\.[^.\d][^.]*\.?$/.test(url.hostname.replace(/^www\./, '')) ? url.href : null;
}

interface Network {
  host: string;
  /** Before the name of a person, and of a company where that differs. */
  person: string;
  company?: string;
}

const networks: Readonly<Record<string, Network>> = {
  linkedin: { host: 'linkedin.com', person: 'in/', company: 'company/' },
  instagram: { host: 'instagram.com', person: '' },
  facebook: { host: 'facebook.com', person: '' },
  tiktok: { host: 'tiktok.com', person: '@' },
};

export type LinkOwner = 'worker' | 'company';

/** Of a network's own names only those of LinkedIn hold no dots: elsewhere "studio.it" is one too. */
function isSiteName(name: string, { host }: Network): boolean {
  const isSite = /\.(?:[a-z]{2}|com|net|org|info|biz)$/i.test(name);
  return /^www\./i.test(name) || name === host || (isSite && host === networks.linkedin!.host);
}

/**
 * What stands under "Sito web" or a network's name, as an address that is safe to open. There people
 * also write the mere name that they have in that network: "@ferrerolegno". Null for anything else.
 */
export function linkAddress(kind: string, written: string | null | undefined, owner: LinkOwner) {
  const text = written?.trim() ?? '';
  const network = Object.hasOwn(networks, kind) ? networks[kind]! : null;
  const [, at, name] = /^(@?)([\p{L}\p{N}._-]+)$/u.exec(text) ?? [];
  if (!network || !name || (!at && isSiteName(name, network))) return normalizeWebUrl(text);
  const { host, person, company = person } = network;
  return new URL(`https://www.${host}/${owner === 'company' ? company : person}${name}`).href;
}

/** The links of a form as full addresses. One that nobody has touched stays as it is saved. */
export const completeLinks = <K extends string>(
  written: Readonly<Record<K, string>>,
  saved: Readonly<Record<K, string>>,
  owner: LinkOwner,
) =>
  Object.fromEntries(
    Object.entries<string>(written).map(([kind, link]) => {
      const address = link === saved[kind as K] ? null : linkAddress(kind, link, owner);
      return [kind, address ?? link.trim()];
    }),
  ) as Record<K, string>;
