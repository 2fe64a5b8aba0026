/*
 * Pins down which words lead to which emojis, which words find nothing, and when the category
 * decides instead.
 */
import { expect, it } from 'vitest';
import { searchEmojis } from './emojiSearch.records.ts';

it.each([
  ['caffè', '☕'],
  ['caffelatte', '☕'],
  ['Ciao!', '☺️ 😊 👋 🤚'],
  ['nonno', '❌ 👎 🚫'],
  ['simpatico', '✔️ ✅ 👍'],
  ['autobus', '🚗 🚙 🏎️'],
  ['festa di compleanno', '🥳 🎉 🎂 🎊 🎈'],
  ['gatto', '🐱 🐈 🐈‍⬛'],
  ['razzo', '🚀'],
  ['gatti', ''],
  ['lavorare', ''],
])('finds for "%s": %s', (query, emojis) => {
  // The category is 'flags' in each row, though other emojis are expected: once the query has a
  // word, the category plays no part.
  expect(searchEmojis(query, 'flags').join(' ')).toBe(emojis);
});

it('lists a category when there is no word to search for, or for one of its keywords', () => {
  expect(searchEmojis('', 'recent')).toHaveLength(41);
  expect(searchEmojis(' di la ', 'faces').slice(0, 3)).toEqual(['🤔', '😎', '🥳']);
  expect(searchEmojis('pesce', 'recent')).toEqual(searchEmojis('', 'animals'));
});
