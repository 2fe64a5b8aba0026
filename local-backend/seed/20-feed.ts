/*
 * Publishes three weeks of demo posts and plays the reactions to them: likes, comments with
 * answers, poll votes and reposts. Posts go out one after another on a shared clock: `publish`
 * sets it to the time of the post, and `later` moves it on between reactions without passing the
 * present. Who reacts follows from the index of the post instead of chance, so a rerun with the
 * same data picks the same people.
 */
import { readFileSync } from 'node:fs';
import { hour, minute } from '../core/clock.ts';
import { newId } from '../core/tools.ts';
import { type DemoPost, linesOf } from './feed/demoPost.ts';
import { threeWeeksAgo } from './feed/threeWeeksAgo.ts';
import { twoWeeksAgo } from './feed/twoWeeksAgo.ts';
import { lastWeek } from './feed/lastWeek.ts';
import { companies, workers } from './people.ts';
import { defineSeed, type World } from './world.ts';

/** Everybody who may post, and how they sign. */
function openIdentities({ through }: World) {
  // People are keyed by login and companies by alias. The alias is kept beside the key because
  // mentions in a text use it.
  const people = [
    ...workers.map(({ login, alias }) => ({ name: login, alias })),
    ...companies.map(({ alias }) => ({ name: alias, alias })),
  ];
  return new Map(people.map(({ name, alias }) => [name, { ...through(name), alias }]));
}

export default defineSeed(async (world) => {
  const { backend, daysAgo } = world;
  const { clock } = backend;
  const identities = openIdentities(world);
  const byName = (name: string) => identities.get(name)!;
  /** Each a moment after the last also where the hour is too early for more. */
  const later = (minutes: number) =>
    clock.fix(Math.max(clock.ms() + 1, Math.min(clock.ms() + minutes * minute, Date.now())));
  const noon = new Date().setHours(12, 0, 0, 0);

  const upload = (name: string, picture: string) => {
    const bytes = readFileSync(new URL(`pictures/${picture}.webp`, import.meta.url));
    return byName(name).upload('post-media', {}, new Blob([bytes]));
  };

  // The space after the alias is part of the match: it keeps a short alias from being found inside
  // a longer one, and a text has to put a space after each mention.
  const mentionsIn = (text: string) =>
    [...identities.values()]
      .filter(({ alias }) => text.includes(`@${alias} `))
      .map(({ acting, alias }) => ({ ...acting, alias }));

  /** So many others, beginning with somebody else for every post. */
  const others = (post: DemoPost, count: number, offset: number) => {
    const names = [...identities.keys()].filter((name) => name !== post.by);
    // Steps through the names by five. With 12 names and offset 1 the order is 1, 6, 11, 4, 9 and
    // so on, without repeats as long as the number of names is no multiple of five.
    return names.map((_, i) => names[(i * 5 + offset) % names.length]!).slice(0, count);
  };

  async function publish(post: DemoPost, index: number) {
    const { by, at, text, pictures = [], audience, place, link, poll, votes = 0, likes = 0 } = post;
    daysAgo(...at);
    const [question, ...options] = poll ?? [];
    const { post: written } = await byName(by).act<{ post: { id: string; poll_key: string } }>(
      'manage_post',
      {
        action: 'create',
        request_id: newId(),
        patch: {
          content: text,
          privacy: audience ?? 'public',
          location: place,
          external_link: link,
          media_ids: await Promise.all(pictures.map((picture) => upload(by, picture))),
          poll: poll && { question, options },
          mentions: mentionsIn(text),
        },
      },
    );
    const { id: post_id, poll_key } = written;

    for (const name of others(post, likes, index)) {
      later(9);
      await byName(name).act('manage_post_like', { post_id, liked: true });
    }
    let answered: string | undefined;
    for (const line of linesOf(post.talk)) {
      later(17);
      const comment = { action: 'create', post_id, client_id: newId(), content: line.text };
      const parent_id = line.isAnswer ? answered : undefined;
      const { comment_id } = await byName(line.by).act<{ comment_id: string }>(
        'manage_post_comment',
        { ...comment, parent_id },
      );
      // Only a comment of the first level becomes the parent, so several answers in a row all hang
      // under the same comment.
      if (!line.isAnswer) answered = comment_id;
      if (!line.isAnswer && by !== line.by) {
        const reaction = ['👍', '❤️', '😂'][line.text.length % 3];
        await byName(by).act('manage_post_comment_reaction', { comment_id, reaction });
      }
    }
    for (const [i, name] of others(post, votes, index + 1).entries()) {
      // Whoever looks around as Giulia finds polls to answer.
      if (name === 'giulia') continue;
      // The remainder stays below 1, so the index stays below the number of options. The exponent
      // lifts the values and favours later options: for the first post with three options, voters
      // 0, 1 and 2 choose 0, 2 and 1.
      const option_index = Math.floor(options.length * ((i * 0.618 + index / 3) % 1) ** 0.7);
      const vote = { action: 'vote', post_id, poll_key, option_index };
      await byName(name).act('manage_post_poll_vote', vote);
    }
    for (const name of post.reposts ?? []) {
      // Brings back what is no longer at the top, a day before noon: the order of the posts is the same
      // at every hour.
      if (clock.ms() + 62 * hour > noon) break;
      // These 38 hours and the day before noon make up the 62 hours checked above.
      later(38 * 60);
      await byName(name).act('manage_post_repost', { action: 'set', post_id, reposted: true });
    }
  }

  for (const [index, post] of [...threeWeeksAgo, ...twoWeeksAgo, ...lastWeek].entries()) {
    await publish(post, index);
  }
  // Whoever signs in for the first time finds news of today, not of three weeks.
  daysAgo(1);
  // The limit is the demo clock, just set back a day, so younger notices stay unread.
  backend.db.run('UPDATE notification SET is_read = 1 WHERE created_at < ?', clock.now());
});
