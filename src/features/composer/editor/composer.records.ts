import { asLine, isBlank } from '#core/data/visible.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { webAddress } from '#core/routing/address.ts';
import { filterValidMentions, mentionsFromPost } from '#features/posts/adapter/mentions.records.ts';
import type { PostPollQuestion, PostRecord } from '#features/posts/adapter/post.records.ts';
import type { PostDraftOriginal } from '../drafts/draftOriginal.records.ts';
import type { ComposerImage, PostDraftMetadata } from '../drafts/postDraft.records.ts';
import { composerError } from '../pieces/photo.records.ts';
import { pollFromDraft, pollVotesResetToken } from '../pieces/poll.records.ts';
import type { Audience, PostFields } from '../workflow/postWorkflow.records.ts';

export type EditedPost = PostRecord | PostDraftOriginal;

/** The metadata with nothing missing. */
export type ComposerSettings = PostDraftMetadata &
  Required<Omit<PostDraftMetadata, 'privacyOrigin' | 'publishedAudience'>>;

interface ComposerDraft {
  content: string;
  images: readonly ComposerImage[];
  settings: ComposerSettings;
}

/** What a composer starts from where no draft says otherwise. */
export function startingSettings(privacy: Audience, edited?: EditedPost | null): ComposerSettings {
  const post = edited && 'author_context_id' in edited ? edited : null;
  return {
    privacy,
    mentions: post ? mentionsFromPost(post) : [],
    location: post?.location ?? '',
    externalLink: post?.external_link ?? '',
    pollQuestion: edited?.poll?.question ?? '',
    pollOptions: edited?.poll?.options ?? ['', ''],
    pollConfirmed: Boolean(edited?.poll),
    pollEditing: false,
    pollConsent: null,
    composerMode: 'compact',
  };
}

const pollOf = ({ pollConfirmed, pollQuestion, pollOptions }: ComposerSettings) =>
  pollFromDraft(pollConfirmed, pollQuestion, pollOptions);

/** Null also while the poll is invalid: publishing says what is wrong with it. */
export function votesAtStake(settings: ComposerSettings, edited?: EditedPost | null) {
  try {
    return pollVotesResetToken(edited, pollOf(settings));
  } catch {
    return null;
  }
}

/** People type "esempio.it": that gets its scheme. Null for no link; throws for no web address. */
export function completeLink(typed: string): string | null {
  const link = typed.trim();
  if (!link || webAddress(link)) return link || null;
  const completed = `https://${link}`;
  const url = /\s/.test(link) ? null : URL.parse(completed);
  if (url && !url.username && /[^.]\.[^.]/.test(url.hostname)) return completed;
  throw composerError('Il link non è un indirizzo web valido. Correggilo o rimuovilo.');
}

/** Begun and not confirmed: it must not be left out of the post without a word. */
export const isPollUnfinished = (settings: ComposerSettings) =>
  settings.pollEditing ||
  (!settings.pollConfirmed && ![settings.pollQuestion, ...settings.pollOptions].every(isBlank));

function confirmedPoll(settings: ComposerSettings, edited?: EditedPost | null) {
  if (isPollUnfinished(settings)) {
    throw composerError('Conferma il sondaggio prima di pubblicare.');
  }
  const poll: PostPollQuestion | null = pollOf(settings);
  const token = pollVotesResetToken(edited, poll);
  if (token && settings.pollConsent !== token) {
    throw composerError(
      'Per modificare o rimuovere il sondaggio, conferma l’eliminazione dei voti.',
    );
  }
  return poll;
}

/**
 * What is sent of a draft; null when it is empty. Throws the sentence that says what to mend. The same
 * draft always gives an equal command, which is what makes a retry acceptable.
 */
export function postFieldsOf(
  draft: ComposerDraft,
  scope: Acting,
  edited?: EditedPost | null,
): PostFields | null {
  const { images, settings } = draft;
  const content = draft.content.trim();
  const poll = confirmedPoll(settings, edited);
  if (isBlank(content) && !images.length && !poll) return null;
  const mentions = filterValidMentions(settings.mentions, content);
  return {
    ...scope,
    content,
    privacy: settings.privacy,
    poll,
    location: asLine(settings.location),
    external_link: completeLink(settings.externalLink),
    images: images.map(({ id, file, request_id }) => (file ? { file, request_id } : { id })),
    // An empty list removes those that the post had.
    ...((mentions.length > 0 || Boolean(edited?.mentions?.length)) && { mentions }),
  };
}
