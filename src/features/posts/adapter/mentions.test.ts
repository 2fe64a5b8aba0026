/*
 * Checks mentions from typing to display: which ones a text bears, how one is completed at the
 * caret, how a text is split into links, and what is asked of the backend. The record functions
 * are called directly with short texts. The two adapter functions get small fake services, whose
 * replies are altered or made to fail.
 */
import { describe, expect, it, vi } from 'vitest';
import { mutationsOf } from '#backend/mutations.fixtures.ts';
import { createBackendError } from '#core/data/errors.ts';
import { checkMentionCapabilities, searchMentionProfiles } from './mentions.adapter.ts';
import {
  filterValidMentions,
  findMentionQuery,
  insertMention,
  mentionsFromPost,
  normalizeCommentMentions,
  normalizePostMentions,
  replaceMentions,
  splitMentionSegments,
} from './mentions.records.ts';
import { sampleReplies } from './replies.fixtures.ts';

/**
 * The same id by default, so that cases differ by alias alone unless they give another.
 */
const of = (alias: string, context_id = 'w1') => ({
  context_type: 'worker' as const,
  context_id,
  alias,
});
/**
 * One more than the twenty mentions that a text may have.
 */
const many = Array.from({ length: 21 }, (_, n) => `persona${n}`);

describe('mentions and the text that bears them', () => {
  it.each([
    ['Ciao @Mario_Rossi!', ['Mario_Rossi'], ['mario_rossi']],
    ['Ciao (@alfa.beta', ['alfa.beta'], ['alfa.beta']],
    ['@zeta e @alfa', ['zeta', 'alfa'], ['alfa', 'zeta']],
    ['grazie @anna .', ['anna'], ['anna']],
    ['grazie @anna.', ['anna'], null],
    ['scrivi a mario@esempio', ['esempio'], null],
    ['perché@anna', ['anna'], null],
    ['@anna', ['anna', 'Anna'], null],
    ['@al', ['al'], null],
    ['@a__b', ['a__b'], null],
    [many.map((alias) => `@${alias}`).join(' '), many, null],
  ])('%s', (text, aliases, expected) => {
    const mentions = aliases.map((alias) => of(alias));
    const read = () => normalizePostMentions(mentions, text);
    if (expected) expect(read()).toEqual(expected.map((alias) => of(alias)));
    else expect(read).toThrow(expect.objectContaining({ code: 'INVALID_POST_MENTIONS' }));
  });

  it('are replaced one by one, without touching an alias that only begins alike', () => {
    const text = '@Anna, @anna.neri e mario@anna';
    expect(replaceMentions(text, ['anna'], 'Account eliminato')).toBe(
      'Account eliminato, @anna.neri e mario@anna',
    );
  });

  it('a comment may name people as text, a post may not', () => {
    const asText = ['worker:luca:Luca Bianchi'];
    expect(normalizeCommentMentions(asText, '@luca')).toEqual([
      { context_type: 'worker', alias: 'luca' },
    ]);
    // The text form has no place for a context id, which a post demands of each mention.
    expect(() => normalizePostMentions(asText, '@luca')).toThrow('Dati non validi');
    // Two parts are not enough: the form needs a third after the alias, so this entry stays plain
    // text and is refused.
    expect(() => normalizeCommentMentions(['worker:luca'], '@luca')).toThrow('Dati non validi');
  });

  it('keeps those that are still written', () => {
    expect(filterValidMentions([of('anna'), of('luca')], 'Ciao @luca')).toEqual([of('luca')]);
    const mentions = [{ context_type: 'worker', context_id: 'w1', token_alias: 'luca' }];
    expect(mentionsFromPost({ content: '@luca', mentions })).toEqual([of('luca')]);
    // Without a `content` the text counts as empty and bears no mention.
    expect(mentionsFromPost({ mentions })).toEqual([]);
  });
});

describe('writing a mention', () => {
  it.each([
    ['ciao @ma', 8, { start: 5, end: 8, query: 'ma' }],
    ['ciao @mario', 8, { start: 5, end: 11, query: 'ma' }],
    ['ciao @', 6, { start: 5, end: 6, query: '' }],
    ['ciao @Niccolò', 13, { start: 5, end: 13, query: 'Niccolò' }],
    ['“@D’Amico’', 6, { start: 1, end: 9, query: 'D’Am' }],
    ['ciao', 4, null],
    ['ciao@al', 7, null],
    ['ciao @ma', 9, null],
  ])('finds what is typed in "%s" at %i', (text, caret, found) => {
    expect(findMentionQuery(text, caret)).toEqual(found);
  });

  it('puts the chosen profile in its place, once', () => {
    // The old 'mario' has another id but the same alias, so the chosen profile takes its place;
    // 'anna' goes because the text does not name her.
    const written = insertMention('ciao @ma', { start: 5, end: 8 }, of('mario'), [
      of('mario', 'w2'),
      of('anna'),
    ]);
    expect(written).toEqual({ content: 'ciao @mario ', mentions: [of('mario')], caret: 12 });
  });
});

describe('a text with mentions', () => {
  const named = (token_alias: string, context_id: string) => ({
    context_type: 'company',
    context_id,
    token_alias,
  });

  it('links the profiles that it names', () => {
    // The alias is looked up in lower case, while the piece keeps the spelling of the text. 'anna'
    // stands for two companies and so gets no link, just like the unknown 'ignoto'.
    const segments = splitMentionSegments({
      content: 'Con @Edilnord, @anna e @ignoto',
      mentions: [named('edilnord', 'c1'), named('anna', 'c2'), named('anna', 'c3')],
    });
    expect(segments).toEqual([
      { text: 'Con ', href: null },
      { text: '@Edilnord', href: '/ProfiloAzienda?companyId=c1' },
      { text: ', ', href: null },
      { text: '@anna', href: null },
      { text: ' e ', href: null },
      { text: '@ignoto', href: null },
    ]);
    // An empty text still gives one piece, so there is always something to show.
    expect(splitMentionSegments({})).toEqual([{ text: '', href: null }]);
  });
});

describe('asking the backend', () => {
  const good = sampleReplies.mentionCapabilities;
  const scope = {
    context_type: 'worker',
    context_id: good.context_id,
    expected_account_id: 'me',
  } as const;
  const ask = (reply: () => Promise<{ data: unknown }>) =>
    checkMentionCapabilities({ getPostMentionCapabilities: reply }, scope);
  const unavailable = { status: 400, code: 'POST_MENTIONS_NOT_AVAILABLE' };

  it('offers mentions only where the backend says so in full', async () => {
    await expect(ask(async () => ({ data: good }))).resolves.toEqual(good);
    // Takes altered copies of the good reply one by one; a check that let a single one through
    // would fail here.
    for (const { value } of mutationsOf(good)) {
      await expect(ask(async () => ({ data: value }))).rejects.toMatchObject(unavailable);
    }
    await expect(checkMentionCapabilities({}, scope)).rejects.toMatchObject(unavailable);
    // A 404 is turned into the code for unavailable mentions, but a 503 must arrive with its own
    // status and code.
    const fails = (status: number) => ask(() => Promise.reject(createBackendError(status, 'X')));
    await expect(fails(404)).rejects.toMatchObject(unavailable);
    await expect(fails(503)).rejects.toMatchObject({ status: 503, code: 'X' });
  });

  it('finds up to eight people, workers first', async () => {
    // The empty names test the general word, and the capital letters test that aliases come back
    // in lower case.
    const workers = [1, 2, 3, 4, 5].map((n) => ({ id: `w${n}`, alias: `Anna${n}`, full_name: '' }));
    // The first two must drop out, one for its alias and one because a worker already has 'anna1'.
    // That leaves five workers and four companies, so the limit of eight cuts off 'anna9'.
    const companies = [
      { id: 'c0', alias: 'x', name: 'Alias troppo corto' },
      { id: 'c1', alias: 'anna1', name: 'Alias già preso' },
      ...[6, 7, 8, 9].map((n) => ({ id: `c${n}`, alias: `anna${n}`, name: `Anna ${n}` })),
    ];
    const searchPublicProfiles = vi.fn(async () => ({ data: { workers, companies } }));
    const search = (query: string) =>
      searchMentionProfiles(
        { searchPublicProfiles },
        { accountId: 'me', contextType: 'worker', contextId: 'w1' },
        query,
        () => {},
      );
    const found = await search('anna');
    expect(found.map(({ alias }) => alias)).toEqual(
      [1, 2, 3, 4, 5, 6, 7, 8].map((n) => `anna${n}`),
    );
    // `toEqual` passes over members that are undefined, so the missing portrait need not be
    // listed.
    expect(found[0]).toEqual({ ...of('anna1'), name: 'Lavoratore' });
    expect(await search('a'.repeat(121))).toEqual([]);
    // The query of 121 characters is turned away before the service is asked, so the count stays
    // at one.
    expect(searchPublicProfiles).toHaveBeenCalledOnce();
  });
});
