/*
 * Takes a story or Reel through its life: draft, edits, publication, highlighting, archiving,
 * restoring and a new cover. After the payload has been checked, carryOut loads the caller's
 * content with the expected revision, compares its state and kind with the needs table and hands
 * over to the function for that action. Changes end in write, which raises the revision, so the
 * next command has to send the revision from the latest receipt. A repeated command_id gets the
 * first answer again, with already_applied set to true.
 */
import { type Checked, either, exact, integer, oneOf, record, uuid } from '#core/data/exact.ts';
import { normalizeEphemeralPatch } from '#features/ephemeral/adapter/ephemeralPatch.records.ts';
import { writtenRow } from '#features/ephemeral/adapter/ephemeralReplies.records.ts';
import { hour } from '../../core/clock.ts';
import type { Value } from '../../core/database.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { newId } from '../../core/tools.ts';
import { actingMembers } from '../../domain/contexts.ts';
import {
  type Call,
  mediaIdsOf,
  ownContent,
  type StoredContent,
  visibleContent,
} from '../../domain/ephemeral/access.ts';
import { findUpload, keepFiles, requireFiles } from '../../domain/ephemeral/uploads.ts';
import { asTitle } from '../../domain/texts.ts';

const commanding = { ...actingMembers, command_id: uuid };
const known = { ...commanding, id: uuid, expected_revision: integer(1) };
const creation = exact({
  ...commanding,
  action: oneOf('create_draft'),
  request_id: uuid,
  kind: oneOf('story', 'reel'),
  patch: record,
});
const change = exact({
  ...known,
  action: oneOf('update_draft', 'publish', 'highlight'),
  patch: record,
});
const move = exact({ ...known, action: oneOf('archive', 'restore') });
const newCover = exact({
  ...known,
  action: oneOf('replace_thumbnail'),
  thumbnail_asset_id: uuid,
  thumbnail_request_id: uuid,
});
const command = either(either(creation, change), either(move, newCover));

/** The kind and state that each action needs; any kind where none is named. */
const needs: Record<string, readonly [StoredContent['state'], StoredContent['kind']?]> = {
  update_draft: ['draft'],
  publish: ['draft'],
  highlight: ['published', 'story'],
  archive: ['published', 'reel'],
  restore: ['archived', 'reel'],
  replace_thumbnail: ['published', 'reel'],
};
const hoursOf: Record<string, number> = { '24h': 24, '48h': 48 };

function checkedPatch(call: Call, kind: StoredContent['kind'], given: object) {
  let patch: ReturnType<typeof normalizeEphemeralPatch>;
  // Whatever the normaliser throws becomes a 400, so a malformed patch is answered as the caller's
  // mistake. Since refuse doesn't return, patch is assigned from here on.
  try {
    patch = normalizeEphemeralPatch(given, kind);
  } catch {
    refuse(400, 'invalid_patch');
  }
  if (patch.media_ids) requireFiles(call, kind, patch.media_ids);
  const { title, highlight_title } = patch;
  return {
    ...patch,
    title: title && asTitle(title),
    highlight_title: highlight_title && asTitle(highlight_title),
  };
}

/**
 * The new revision is one above that of the row passed in, not of the row in the table, so callers
 * must pass what they have just read. The row is read back so that keepFiles and the receipt work
 * from the stored result.
 */
function write(
  call: Call,
  { id, revision }: Pick<StoredContent, 'id' | 'revision'>,
  columns: Record<string, Value>,
) {
  call.db.update('ephemeral_content', id, {
    ...columns,
    revision: revision + 1,
    updated_at: call.now,
  });
  const written = visibleContent(call, id);
  keepFiles(call, written);
  return written;
}

/** The same request, sent as another command, goes on with the draft that it made. */
function createDraft(call: Call, { kind, request_id, patch }: Checked<typeof creation>) {
  const { db, context, now } = call;
  const columns = { ...checkedPatch(call, kind, patch) };
  const sql = 'SELECT * FROM ephemeral_content WHERE author_id = ? AND request_id = ?';
  const earlier = db.get<StoredContent>(sql, context.id, request_id);
  if (earlier) {
    // A request_id stays tied to its first draft: once that is no longer a draft, or if the kind
    // differs, using it again is a conflict.
    if (earlier.state !== 'draft' || earlier.kind !== kind) refuse(409, 'request_id_reused');
    return write(call, earlier, columns);
  }
  const id = newId();
  db.insert('ephemeral_content', {
    id,
    kind,
    author_type: context.type,
    author_id: context.id,
    request_id,
    lifetime: kind === 'reel' ? 'permanent' : '24h',
    created_at: now,
    updated_at: now,
  });
  // The insert holds no patch fields; this second step adds them and turns revision 0 into 1,
  // which the first command on the draft then has to expect.
  return write(call, { id, revision: 0 }, columns);
}

function applyPatch(call: Call, content: StoredContent, sent: Checked<typeof change>) {
  const patch = checkedPatch(call, content.kind, sent.patch);
  if (sent.action === 'update_draft') return write(call, content, { ...patch });
  // The whole patch is checked, but only the highlight_title is stored; without one the title
  // becomes 'Vetrina'.
  if (sent.action === 'highlight') {
    const highlight_title = patch.highlight_title || 'Vetrina';
    return write(call, content, { highlight_title, lifetime: 'highlight', expires_at: null });
  }
  // checkedPatch looks at files only if the patch names some, so a draft published with its stored
  // media has them checked here.
  requireFiles(call, content.kind, patch.media_ids ?? mediaIdsOf(content));
  // The patch wins over the stored lifetime: a '24h' draft published with '48h' expires 48 hours
  // from now. A lifetime that hoursOf doesn't list, such as 'permanent', gives undefined and so no
  // expiry.
  const hours = hoursOf[patch.lifetime ?? content.lifetime];
  return write(call, content, {
    ...patch,
    state: 'published',
    published_at: call.now,
    expires_at: hours ? call.clock.after(hours * hour) : null,
  });
}

function replaceCover(call: Call, content: StoredContent, sent: Checked<typeof newCover>) {
  const { thumbnail_asset_id, thumbnail_request_id } = sent;
  const [primary_asset_id, previous_thumbnail_asset_id] = mediaIdsOf(content);
  const isSent = findUpload(call, 'request_id', thumbnail_request_id)?.id === thumbnail_asset_id;
  if (!isSent || thumbnail_asset_id === previous_thumbnail_asset_id) refuse(400, 'invalid_asset');
  const media_ids = [primary_asset_id!, thumbnail_asset_id];
  requireFiles(call, 'reel', media_ids);
  const assets = { primary_asset_id, previous_thumbnail_asset_id, thumbnail_asset_id };
  return { ...receiptOf(write(call, content, { media_ids })), ...assets };
}

const receiptOf = ({ id, revision, state }: StoredContent) => ({ id, revision, state });

function carryOut(call: Call, sent: Checked<typeof command>) {
  if (sent.action === 'create_draft') return receiptOf(createDraft(call, sent));
  if (sent.action === 'replace_thumbnail' && call.context.role !== 'owner') {
    refuse(403, 'not_allowed');
  }
  const content = ownContent(call, sent.id, sent.expected_revision);
  // Where the table names no kind, the content's own is filled in and the comparison below passes:
  // 'publish' accepts a draft of either kind, 'archive' only a published Reel.
  const [state, kind = content.kind] = needs[sent.action]!;
  if (content.state !== state || content.kind !== kind) refuse(409, 'content_changed');
  if (sent.action === 'replace_thumbnail') return replaceCover(call, content, sent);
  if ('patch' in sent) return receiptOf(applyPatch(call, content, sent));
  // Only archive and restore get this far, and each ends in the state that the other starts from.
  return receiptOf(
    write(call, content, { state: state === 'archived' ? 'published' : 'archived' }),
  );
}

export default defineProcedure({
  name: 'manage_ephemeral_content',
  actor: 'context',
  accepts: command,
  idempotency: ({ command_id }) => command_id,
  check: writtenRow,
  handler(call) {
    const { action, command_id } = call.payload;
    return {
      success: true,
      action,
      command_id,
      already_applied: false,
      ...carryOut(call, call.payload),
    };
  },
  again: ({ first }) => ({ ...first, already_applied: true }),
});
