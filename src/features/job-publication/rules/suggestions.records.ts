import { plain } from '#core/data/plain.ts';
import {
  categorySkillSuggestions,
  certificateSuggestions,
  genericSkillSuggestions,
  skillSynonyms,
} from './suggestionTerms.records.ts';
import { entryOf } from './values.records.ts';

/** Punctuation stays: it says where a negation ends, as the end of a line does. */
export const normalizeSuggestionText = (value: string | null | undefined) =>
  plain((value ?? '').slice(0, 10_000).replace(/[\n\r]+/g, ' ; '));

const isWordCharacter = (character = '') => /[a-z0-9]/.test(character);

function hasWord(text: string, word: string): boolean {
  for (let at = text.indexOf(word); at >= 0; at = text.indexOf(word, at + 1)) {
    if (!isWordCharacter(text[at - 1]) && !isWordCharacter(text[at + word.length])) return true;
  }
  return false;
}

const isNegated = (sentence: string) =>
  /\b(?:senza|non|nessun[ao]?)\b/.test(sentence.replace(/\bnon solo\b/g, ''));

/** A text without its negated sentences, so that each is judged once and not once for every term. */
const affirmedPart = (text: string) =>
  text.replace(/[^.;]+/g, (sentence) => (isNegated(sentence) ? '' : sentence));

const mentions = (text: string, terms: readonly string[]) =>
  terms.some((term) => term !== '' && hasWord(text, term));

/**
 * "Non serve inglese" does not ask for English. The text is a normalised one.
 * @internal Suggestions ask for hundreds of terms at once, and work out the affirmed part only once.
 */
export const mentionsAffirmed = (text: string, terms: readonly string[]) =>
  mentions(affirmedPart(text), terms.map(normalizeSuggestionText));

/** Of two skills with the same points the earlier one is suggested first. */
const candidates = [
  ...new Set([
    ...Object.values(categorySkillSuggestions).flat(),
    ...genericSkillSuggestions,
    ...Object.keys(skillSynonyms),
  ]),
].map((name) => ({ name, terms: (skillSynonyms[name] ?? [name]).map(normalizeSuggestionText) }));

interface JobText {
  title?: string | null;
  description?: string | null;
  category?: string | null;
}

export function suggestJobSkills(job: JobText): string[] {
  const title = normalizeSuggestionText(job.title);
  const description = normalizeSuggestionText(job.description);
  const whole = `${title} ${description}`;
  const [affirmedTitle, affirmedDescription] = [affirmedPart(title), affirmedPart(description)];
  const usual = entryOf(categorySkillSuggestions, job.category) ?? genericSkillSuggestions;
  return candidates
    .map(({ name, terms }) => {
      const named =
        (mentions(affirmedDescription, terms) ? 10 : 0) + (mentions(affirmedTitle, terms) ? 6 : 0);
      const expected = usual.includes(name) && (named > 0 || !mentions(whole, terms));
      return { name, points: named + (expected ? 2 : 0) };
    })
    .filter(({ points }) => points > 0)
    .sort((a, b) => b.points - a.points)
    .slice(0, 5)
    .map(({ name }) => name);
}

export function suggestCertificates({ title, description }: JobText): string[] {
  const text = affirmedPart(
    `${normalizeSuggestionText(title)}. ${normalizeSuggestionText(description)}`,
  );
  return Object.entries(certificateSuggestions)
    .filter(([, terms]) => mentions(text, terms))
    .slice(0, 4)
    .map(([name]) => name);
}
