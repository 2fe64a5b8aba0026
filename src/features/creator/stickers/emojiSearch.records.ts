/*
 * Turns a typed query into a list of emojis. The category table is flattened once, when the module
 * loads, into an index with one entry per emoji; each search filters that index, so results keep
 * its order and hold no emoji twice. Labels, keywords and queries all go through `plain`, because
 * the comparisons are literal.
 */
import { plain } from '#core/data/plain.ts';
import { emojiStickerCategories, splitWords } from './emojiCategories.records.ts';
import { emojiKeywords, emojiSearchStopWords, keywordEmojis } from './emojiKeywords.records.ts';

/** Each emoji once, in the order of its first appearance. */
function buildEmojiIndex() {
  const entries = new Map<string, { emoji: string; categories: string[]; searchText: string }>();
  for (const { id, label, keywords, emojis } of emojiStickerCategories) {
    for (const emoji of emojis) {
      // An emoji listed under two categories gets one entry with both ids and the words of both,
      // so it is found through either.
      const entry = entries.get(emoji) ?? { emoji, categories: [], searchText: emoji };
      const words = `${label} ${keywords} ${emojiKeywords.get(emoji) ?? ''}`;
      entry.categories.push(id);
      entry.searchText += ` ${plain(words)}`;
      entries.set(emoji, entry);
    }
  }
  return [...entries.values()];
}
const emojiIndex = buildEmojiIndex();

/**
 * Under three letters only the exact keyword counts: "ga" does not name "gatto", "gat" does. It
 * also works the other way round, so a longer word names a keyword it begins with.
 */
const namesKeyword = (word: string, keyword: string) =>
  word === keyword || (word.length >= 3 && (keyword.startsWith(word) || word.startsWith(keyword)));

/** By keyword, else by any text; without a word to search for, those of the category or "all". */
export function searchEmojis(query: string, categoryId: string): string[] {
  const words = splitWords(plain(query)).filter((word) => word && !emojiSearchStopWords.has(word));
  const named = [...keywordEmojis]
    .filter(([keyword]) => words.some((word) => namesKeyword(word, keyword)))
    .flatMap(([, emojis]) => splitWords(emojis));
  return emojiIndex
    .filter(({ emoji, categories, searchText }) => {
      // One word that names a keyword is enough to switch off the text search for the whole query.
      if (named.length > 0) return named.includes(emoji);
      if (words.length > 0) return words.some((word) => searchText.includes(word));
      return categoryId === 'all' || categories.includes(categoryId);
    })
    .map(({ emoji }) => emoji);
}
