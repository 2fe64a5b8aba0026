/*
 * Fills a world with made-up people, connections, posts, likes, chats and messages, then signs the
 * first of the people in. Everything is derived from running indexes, so apart from the ids and
 * the time of the run each crowd is the same. The steps build on one another: the ids of the
 * people are needed for all that follows, and the chats for their messages. All of it happens
 * within a single command of the backend.
 */
import { minute } from '#local/core/clock.ts';
import { newId } from '#local/core/tools.ts';
import type { Backend } from '#local/backend.ts';

const firstNames = 'Ada Bruno Carla Dario Elisa Fabio Greta Ivan Lia Mauro Nadia Olga'.split(' ');
const lastNames =
  'Amato Basile Conte Donati Esposito Ferri Galli Leone Marini Neri Orsini Parisi Riva Sala Testa'.split(
    ' ',
  );
const trades =
  'Saldatore Cuoca Elettricista Infermiera Giardiniere Magazziniera Muratore Sarta'.split(' ');
const towns = ['Torino', 'Milano', 'Cuneo', 'Bari', 'Genova', 'Lecce', 'Parma'];
const skills = ['Lettura del disegno', 'Sicurezza', 'Carrello elevatore', 'Inglese', 'Preventivi'];
const words = 'Oggi abbiamo finito un lavoro che ci ha insegnato molto, grazie a tutta la squadra.';

const people = 5000;
const posts = 20_000;
const conversations = 5000;
const messages = 100_000;
/** Everybody is connected with those who come next, as many as this. */
const circle = 10;

export interface Visitor {
  token: string;
  context_id: string;
  conversation_id: string;
}

/**
 * Starts again at the front when the list ends: index 13 of the twelve first names is Bruno. The
 * list must not be empty.
 */
const pick = <T>(list: readonly T[], index: number): T => list[index % list.length]!;

/** Fills a demo world with people, posts and messages, and signs some of the people in. */
export function addCrowd({ command, auth }: Backend, visitors: number): Visitor[] {
  return command(({ db, clock }) => {
    const ago = (minutes: number) => clock.after(-minutes * minute);
    const ids = Array.from({ length: people }, (_, index) => {
      const [id, account_id, created_at] = [newId(), newId(), ago(people + index)];
      // The last name moves on after each round of the 12 first names, so person 13 is Bruno
      // Basile. The 180 pairs then repeat, and a search for a name finds many people. The 12 has
      // to follow the length of `firstNames`.
      const name = `${pick(firstNames, index)} ${pick(lastNames, Math.floor(index / 12))}`;
      // Unique by its index; the sessions at the end find the accounts by it.
      const email = `folla${index}@example.com`;
      db.insert('auth_account', { id: account_id, email, confirmed_at: created_at, created_at });
      const headline = `${pick(trades, index)} a ${pick(towns, index)}`;
      const city = pick(towns, index);
      db.insert('worker', { id, account_id, full_name: name, headline, city, created_at });
      db.update('worker_profile', id, {
        bio: `${headline}. ${words}`,
        categories: [pick(trades, index + 1)],
        technical_skills: [0, 1, 2].map((step) => ({
          id: newId(),
          name: pick(skills, index + step),
          level: 'intermediate',
        })),
      });
      const alias = `folla.${index}`;
      const owner = { context_type: 'worker', context_id: id };
      db.insert('alias', { alias, ...owner, changed_at: created_at });
      return id;
    });

    for (const [index, asker_id] of ids.entries()) {
      // Each person asks the next ten and is asked by the ten before, which makes 20 connections
      // each. At the end it wraps around: the last person asks the first ten. No pair comes twice
      // as long as there are more than twice `circle` people.
      for (let step = 1; step <= circle; step += 1) {
        const parties = { asker_type: 'worker', asker_id, asked_type: 'worker' };
        const [status, created_at] = ['accepted', ago(index)];
        const asked_id = pick(ids, index + step);
        db.insert('network_connection', {
          ...{ id: newId(), ...parties, asked_id, status },
          ...{ created_at, accepted_at: created_at },
        });
      }
    }

    for (let index = 0; index < posts; index += 1) {
      // Post 0 is the newest, a minute old, and each further one is a minute older.
      const [id, created_at] = [newId(), ago(index + 1)];
      // Steps of 7 reach all 5000 people before anyone comes again, so each writes four posts and
      // neighbours in the feed have different authors.
      db.insert('post', {
        ...{ id, author_type: 'worker', author_id: pick(ids, index * 7), content: words },
        ...{ privacy: 'public', created_at, updated_at: created_at },
      });
      // From none to seven likes. Post 10 gets two: its author is person 70, and persons 71 and 72
      // like it.
      for (let like = 0; like < index % 8; like += 1) {
        db.insert('post_mark', {
          ...{ id: newId(), kind: 'liked', post_id: id, context_type: 'worker' },
          ...{ context_id: pick(ids, index * 7 + like + 1), created_at },
        });
      }
    }

    const chats = Array.from({ length: conversations }, (_, index) => {
      const [id, created_at] = [newId(), ago(messages)];
      // Neighbours, who are connected by the first step above. The first of the pair is taken
      // without wrapping, so there must not be more conversations than people.
      const pair = [ids[index]!, pick(ids, index + 1)] as const;
      // Sorted, so that the same two people give the same id whichever of them comes first.
      const source_id = pair.toSorted().join(':');
      db.insert('chat_conversation', { id, source_type: 'connection', source_id, created_at });
      // One row for each of the two, with the other as the opposite side.
      for (const [context_id, other_id] of [pair, pair.toReversed()]) {
        db.insert('chat_side', {
          ...{ id: newId(), conversation_id: id, context_type: 'worker', context_id },
          ...{ other_type: 'worker', other_id, is_listed: true },
        });
      }
      return { id, pair };
    });
    // Dealt out in turn, 20 to each chat, from the oldest to one a minute old.
    for (let index = 0; index < messages; index += 1) {
      const { id: conversation_id, pair } = pick(chats, index);
      db.insert('chat_message', {
        ...{ id: newId(), conversation_id, author_type: 'worker', author_id: pick(pair, index) },
        ...{ client_id: newId(), content: words, created_at: ago(messages - index) },
      });
    }

    // Person, session and chat share one index: chat 0 has person 0 as its first member, so each
    // visitor writes in a conversation of their own.
    return ids.slice(0, visitors).map((context_id, index) => ({
      token: auth.startSession(auth.byEmail(`folla${index}@example.com`)!).access_token,
      context_id,
      conversation_id: chats[index]!.id,
    }));
  });
}
