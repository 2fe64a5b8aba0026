/*
 * Plays three scenes through the actors of a Life, so that posts, ephemeral content and a chat
 * hold rows from several people. The commands run one after another, since later ones name ids,
 * poll keys and revisions that earlier replies gave. The makers of ids run anew for every command,
 * and small shared objects are spread into payloads, where the later spread wins. Each scene
 * returns the ids of what it left behind.
 */
import { newId } from '../core/tools.ts';
import { type Actor, type Life, mark, picture, said, video } from './actor.fixtures.ts';

export async function post({ luca, chiara, sara }: Life) {
  const publish = async (who: Actor, patch: object) => {
    // The patch comes last, so it overrides these defaults: the first post below turns private,
    // and Chiara's brings its own content.
    const sent = { content: said('Buongiorno'), privacy: 'public', ...patch };
    const create = { action: 'create', request_id: newId(), patch: sent };
    return (await who.act('manage_post', create)).post;
  };
  const image = await luca.upload('post-media', {});
  const own = await publish(luca, {
    media_ids: [image],
    location: said('Palermo'),
    privacy: 'private',
  });
  const alias = 'luca.gattuso';
  const poll = { question: 'Mare o monti?', options: ['Mare', 'Monti'] };
  const content = `Con @${alias} in laboratorio`;
  const theirs = await publish(chiara, { content, mentions: [{ ...luca.acting, alias }], poll });
  const survey = await publish(luca, { poll });
  const about = { post_id: theirs.id };
  // The first comment uses this client_id. The reply below spreads the same object but puts a
  // fresh id after it, or both comments would carry one id.
  const comment = { action: 'create', ...about, client_id: newId() };
  const { comment_id } = await luca.act('manage_post_comment', {
    ...{ ...comment, content: said('Che bello') },
    image_asset_id: await luca.upload('post-media', {}),
  });
  // Chiara answers beneath Luca's comment, so his must exist first: its id becomes the parent_id.
  await chiara.act('manage_post_comment', {
    ...{ ...comment, client_id: newId(), parent_id: comment_id },
    ...{ content: `Grazie @${alias}`, mentions: [{ context_type: 'worker', alias }] },
  });
  // The key comes from the reply to Chiara's post, so the vote goes to her poll and not to Luca's
  // with the same question; index 0 is 'Mare'.
  const vote = { action: 'vote', poll_key: theirs.poll_key, option_index: 0 };
  await luca.act('manage_post_poll_vote', { ...about, ...vote });
  await luca.act('manage_post_repost', { ...about, action: 'set', reposted: true });
  await luca.act('manage_post_collection', { ...about, action: 'hide' });
  const details = { reason: 'spam', details: said('Pubblicità') };
  await luca.act('report_post_content', {
    ...{ ...details, content_type: 'post', content_id: theirs.id },
  });
  const visit = { profile_visitor: true, profile_context_id: chiara.id };
  const author = { author_context_type: 'worker', author_context_id: chiara.id };
  // A like given from a profile carries the grant_epoch that the feed handed out. Post id and
  // epoch are therefore taken from the same item, and an empty page would end the scene here with
  // a TypeError.
  const page = await luca.look('get_post_feed', { ...author, profile_visitor: true, limit: 1 });
  const { grant_epoch } = page.items[0].interaction;
  const like = { liked: true, grant_epoch, mutation_id: newId(), expected_revision: 0 };
  await luca.act('manage_post_like', { ...visit, post_id: page.items[0].id, ...like });
  // Sara likes by post id alone, without epoch or revision, so both forms of the command are used.
  await sara.act('manage_post_like', { ...about, liked: true });
  return { post: own.id, survey: survey.id, image, mentioning: theirs.id };
}

export async function tellStories({ luca, chiara }: Life) {
  const write = (who: Actor, command: object) =>
    who.act('manage_ephemeral_content', { command_id: newId(), ...command });
  const begin = (who: Actor, kind: string, patch: object) =>
    write(who, { action: 'create_draft', kind, request_id: newId(), patch });
  // Without a file the upload is left to its own default; reels pass a video and a picture
  // instead.
  const send = (who: Actor, purpose = 'primary', file?: Blob) =>
    who.upload('ephemeral-media', { purpose }, file);
  // This one stays a draft: no publish follows, unlike in the reels below.
  const draft = await begin(luca, 'story', {
    caption: said('Quasi finita'),
    media_ids: [await send(luca)],
  });
  // Creates a draft, then publishes it under the id from the reply. The publish expects revision
  // 1, that of a draft untouched since its creation, so an edit in between would need a higher
  // number.
  const reel = async (who: Actor, word: string) => {
    const media_ids = [
      await send(who, 'primary', video(word)),
      await send(who, 'thumbnail', picture(word)),
    ];
    const { id } = await begin(who, 'reel', { title: 'Al lavoro', privacy: 'public', media_ids });
    await write(who, { action: 'publish', id, expected_revision: 1, patch: {} });
    return id as string;
  };
  const content_id = await reel(chiara, 'pane');
  // A function, so that each spread yields new ids.
  const ids = () => ({ command_id: newId(), request_id: newId() });
  const comment = { action: 'create', content_id, text: said('Bravissima') };
  await luca.act('manage_ephemeral_comment', { ...comment, ...ids() });
  const report = { command_id: newId(), reason: 'other', details: said('Troppo forte') };
  await luca.act('report_ephemeral_content', { content_id, ...report });
  return { draft: draft.id as string, reel: await reel(luca, mark) };
}

export async function chat({ luca, chiara }: Life) {
  const { conversation_id } = await luca.act('manage_chat_conversations', {
    ...{ action: 'open', target_context_type: 'worker', target_context_id: chiara.id },
  });
  // Serves both as the fields of the upload and as part of each message, so the conversation must
  // be open before either.
  const of = { conversation_id };
  const say = async (who: Actor, content: string, more = {}) => {
    const message = { action: 'send', client_id: newId(), content, ...more };
    return (await who.act('manage_chat_messages', { ...of, ...message })).message;
  };
  const attachment = await luca.upload('chat-media', of);
  const message = await say(luca, said('Ciao Chiara'), { media_asset_id: attachment });
  const answer = await say(chiara, 'Ci vediamo in cantiere', { reply_to_id: message.id });
  // Luca pins Chiara's answer, not his own message. The expected revision is 0 because nothing
  // here has acted on that answer before.
  await luca.act('manage_chat_message_actions', {
    ...{ ...of, action: 'set_pinned', message_id: answer.id, value: true, expected_revision: 0 },
  });
  await luca.act('report_chat_message', {
    ...{ content_type: 'message', content_id: answer.id, reason: 'spam', details: said('Prova') },
  });
  return { conversation: conversation_id as string, attachment, message: message.id as string };
}
