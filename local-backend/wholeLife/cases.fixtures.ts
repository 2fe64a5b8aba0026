/*
 * Builds the table of requests that a stranger makes for somebody else's things, in three lists:
 * reads, drafts and writes. Ids of the things go in as the second member of each case, while
 * `{id}`, `{new}`, `{chat}` and `{agenda}` stay as written until `ask` fills them in for one
 * asker. Because `askInVain` swaps that id for an unknown one and compares the replies, a payload
 * must name the thing by `{id}` and be well formed, or the check on `invalid_payload` fails.
 */
import { type Case, looking, once } from './asking.fixtures.ts';

/**
 * The asker's own chat, so that a refusal concerns the message and not the conversation around it.
 */
const inChat = { conversation_id: '{chat}' };

interface Things {
  conversation: string;
  message: string;
  /** A private one. */
  post: string;
  /** A story with one file. */
  draft: string;
  /**
   * Has to belong to `draft`, which is named beside it when its address is asked for.
   */
  draftFile: string;
  /** Received, for a job of one's own. */
  application: string;
  agreement: string;
  job: string;
  event: string;
}

/** What workers and companies have alike. */
export function commonCases(things: Things) {
  const { conversation, message, post, draft, draftFile, application, agreement, job, event } =
    things;
  const reads: Case[] = [
    [
      'chat',
      conversation,
      'manage_chat_messages',
      { action: 'bootstrap', conversation_id: '{id}' },
    ],
    [
      'message',
      message,
      'manage_chat_message_actions',
      { ...inChat, action: 'get_info', message_id: '{id}' },
    ],
    ['private post', post, 'get_post_detail', { ...looking, post_id: '{id}' }],
    [
      'application',
      application,
      'manage_job_applications',
      { action: 'get', application_id: '{id}' },
    ],
    ['agreement', agreement, 'manage_work_agreements', { action: 'get', agreement_id: '{id}' }],
    ['own job', job, 'manage_job_request', { action: 'get', job_id: '{id}' }],
  ];
  // The file's case names its story outright and only the file by `{id}`: the unknown id then
  // replaces the file alone, within the same story. With `looking` in the payload, `ask` adds no
  // acting context.
  const drafts: Case[] = [
    ['draft', draft, 'get_ephemeral_content', { action: 'detail', kind: 'story', id: '{id}' }],
    [
      'draft’s file',
      draftFile,
      'ephemeral-media',
      { ...looking, action: 'get_url', content_id: draft, id: '{id}' },
    ],
  ];
  // Each would change something if it were let through. `{agenda}` is the write version of the
  // asker's own agenda, not of the one that holds the event.
  const writes: Case[] = [
    [
      'write into a chat',
      conversation,
      'manage_chat_messages',
      { action: 'send', conversation_id: '{id}', client_id: '{new}', content: 'Ciao' },
    ],
    [
      'delete a chat',
      conversation,
      'manage_chat_preferences',
      { action: 'delete_for_me', conversation_id: '{id}' },
    ],
    [
      'delete a post',
      post,
      'manage_post',
      { action: 'delete', post_id: '{id}', expected_revision: 1 },
    ],
    [
      'delete a draft',
      draft,
      'ephemeral-media',
      { action: 'delete_content', id: '{id}', expected_revision: 1, command_id: '{new}' },
    ],
    [
      'decide on an application',
      application,
      'manage_job_applications',
      { ...once, action: 'decide', application_id: '{id}', status: 'rifiutata' },
    ],
    [
      'confirm an agreement',
      agreement,
      'manage_work_agreements',
      { ...once, action: 'confirm_terms', agreement_id: '{id}' },
    ],
    [
      'contest an agreement',
      agreement,
      'manage_work_agreements',
      { ...once, action: 'dispute', agreement_id: '{id}' },
    ],
    [
      'close a job',
      job,
      'manage_job_request',
      { action: 'close', job_id: '{id}', expected_revision: 1 },
    ],
    [
      'delete an event',
      event,
      'manage_context_agenda',
      { ...once, action: 'delete_event', event_id: '{id}', expected_write_version: '{agenda}' },
    ],
  ];
  return { reads, drafts, writes };
}
