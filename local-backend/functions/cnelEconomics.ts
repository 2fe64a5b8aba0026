/*
 * Lets an admin draft, page through, revise and decide tables of economic levels that belong to a
 * collective agreement. The `action` of the request picks the way: `list` and `preview` only read,
 * while `create` and the changes write a row first and then read it back, so the reply shows what
 * is stored. A table can be changed only while it is `pending_review` and only at the revision the
 * caller read, and each change raises that revision by one. Approval also hands the levels to
 * `publishLevels`. For a repeated command only the batch key is remembered, and the table is read
 * again.
 */
import {
  type Checked,
  either,
  ephemeralId,
  exact,
  integer,
  maybe,
  oneOf,
  optional,
  text,
} from '#core/data/exact.ts';
import {
  economicReplies,
  type EconomicTableBatch,
} from '#features/admin/economics/batch.records.ts';
import { economicLevels } from '#features/admin/economics/levels.records.ts';
import { defineFunction } from '../core/procedure.ts';
import { refuse } from '../core/refusal.ts';
import { digestOf } from '../core/signing.ts';
import { type Account, newId, type Tools } from '../core/tools.ts';
import { publishLevels } from '../domain/economics/approvedLevels.ts';
import { sampleDocument } from '../domain/economics/sampleDocuments.ts';
import type { AgreementRow } from '../domain/jobs/catalog.ts';

/**
 * Each change names the revision it was based on, which `changeDraft` compares with the stored
 * one.
 */
const asRead = { command_id: ephemeralId, batch_key: ephemeralId, expected_revision: integer(1) };
/**
 * The pattern asks for a character that is not white space, so the trim in `changeDraft` cannot
 * leave the notes empty.
 */
const decision = { ...asRead, review_notes: text(1, 2000, /\S/) };

const list = exact({
  action: oneOf('list'),
  limit: optional(integer(1, 100)),
  cursor: maybe(ephemeralId),
});
const preview = exact({ action: oneOf('preview'), batch_key: ephemeralId });
const create = exact({
  action: oneOf('create'),
  command_id: ephemeralId,
  agreement_catalog_key: text(1, 180),
  source_url: text(1, 1200),
  levels: economicLevels,
  notes: optional(text(0, 2000)),
});
const save = exact({ action: oneOf('save'), ...asRead, levels: economicLevels });
const decline = exact({ action: oneOf('reject', 'discard'), ...decision });
const approve = exact({ action: oneOf('approve'), ...decision, confirmation: oneOf('APPROVA') });
const change = either(save, either(decline, approve));
const request = either(either(list, preview), either(create, change));

const { pageReply, tableReply } = economicReplies(text(1));
const reply = either(pageReply, tableReply);

type Call = Tools & { account: Account };

interface BatchRow extends Omit<EconomicTableBatch, 'levels' | 'source_url'> {
  levels: string;
  source_path: string;
}

/**
 * The aliases give the rows the member names of the reply. Only `levels` and `source_path` still
 * differ, and `batchOf` turns those two.
 */
const batches = `SELECT b.id AS batch_key, catalog_key AS agreement_catalog_key, b.status, revision,
    source_path, source_sha256, levels, notes, review_notes, created_at, updated_at
  FROM ccnl_batch b JOIN ccnl_agreement a ON a.id = b.collective_agreement_id`;

/**
 * Puts back the origin that `draft` cut from the address and parses the levels from their stored
 * JSON text.
 */
const batchOf = (
  origin: string,
  { source_path, levels, ...row }: BatchRow,
): EconomicTableBatch => ({
  ...row,
  source_url: origin + source_path,
  levels: JSON.parse(levels),
});

function readTable({ db, origin }: Tools, id: string) {
  const row = db.get<BatchRow>(`${batches} WHERE b.id = ?`, id.toLowerCase());
  return { ok: true as const, batch: batchOf(origin, row ?? refuse(404, 'batch_not_found')) };
}

/** The newest first. The cursor is the last table of the page before. */
function readPage({ db, origin }: Tools, { limit = 20, cursor }: Checked<typeof list>) {
  // One row more than the page is read to learn whether another page follows: with a limit of 20,
  // a 21st row means yes. A null cursor switches the filter off. A cursor that matches no table
  // makes the comparison NULL, so the page comes back empty.
  const rows = db.all<BatchRow>(
    `${batches} WHERE ?1 IS NULL OR b.rowid < (SELECT rowid FROM ccnl_batch WHERE id = lower(?1))
     ORDER BY b.rowid DESC LIMIT ?2`,
    cursor ?? null,
    limit + 1,
  );
  // The cursor is the last row that is returned, not the extra one. The filter is a strict `<`, so
  // the extra row opens the next page: with a limit of 20 the cursor is `rows[19]`, and `rows[20]`
  // comes first next time.
  return {
    ok: true as const,
    batches: rows.slice(0, limit).map((row) => batchOf(origin, row)),
    next_cursor: rows.length > limit ? rows[limit - 1]!.batch_key : null,
  };
}

const agreementOf = ({ db }: Tools, key: string) =>
  db.get<AgreementRow>('SELECT * FROM ccnl_agreement WHERE catalog_key = ?', key) ??
  refuse(400, 'agreement_unknown');

/** Nothing is fetched: the document must be one that this backend serves. */
function draft(call: Call, payload: Checked<typeof create>): string {
  const { db, now, origin, account } = call;
  const agreement = agreementOf(call, payload.agreement_catalog_key);
  // The cut is made before the origin is checked, but the path is looked up only if the address
  // does start with that origin.
  const source_path = payload.source_url.slice(origin.length);
  const document = payload.source_url.startsWith(origin) && sampleDocument(source_path);
  if (!document) refuse(400, 'document_not_available');
  const id = newId();
  // The agreement's version is kept as it is at this moment, because approval later requires it to
  // be unchanged. The digest likewise ties the row to the document as it was when drafted.
  db.insert('ccnl_batch', {
    id,
    collective_agreement_id: agreement.id,
    agreement_version: agreement.record_version,
    source_path,
    source_sha256: digestOf(document),
    levels: JSON.stringify(payload.levels),
    notes: payload.notes,
    created_by: account.id,
    created_at: now,
    updated_at: now,
  });
  return id;
}

const statusAfter = { approve: 'approved', reject: 'rejected', discard: 'discarded' };

/**
 * Saves new levels or records a decision, and returns the key for the handler to read back. Two
 * admins who both read revision 3 cannot both win: the first change stores 4, and the second,
 * still expecting 3, gets a 409.
 */
function changeDraft(call: Call, payload: Checked<typeof change>): string {
  const { db, now, account } = call;
  const { batch } = readTable(call, payload.batch_key);
  if (batch.status !== 'pending_review' || batch.revision !== payload.expected_revision) {
    refuse(409, 'batch_changed');
  }
  if (payload.action === 'approve') {
    const { id, record_version } = agreementOf(call, batch.agreement_catalog_key);
    // The shared query does not select `agreement_version`, so the comparison is made in a query
    // of its own.
    const sameVersion = 'SELECT 1 FROM ccnl_batch WHERE id = ? AND agreement_version = ?';
    if (!db.get(sameVersion, batch.batch_key, record_version)) refuse(409, 'agreement_changed');
    if (batch.levels.length === 0) refuse(400, 'levels_required');
    // Comes after each refusal in this function, so an approval that is refused here publishes
    // nothing.
    publishLevels(db, id, batch.levels);
  }
  // A save replaces the levels and leaves the status alone; a decision does the reverse. Since a
  // decided table is no longer `pending_review`, the check above turns down further changes to it.
  db.update('ccnl_batch', batch.batch_key, {
    revision: batch.revision + 1,
    updated_at: now,
    ...(payload.action === 'save'
      ? { levels: JSON.stringify(payload.levels) }
      : {
          status: statusAfter[payload.action],
          review_notes: payload.review_notes.trim(),
          reviewed_by: account.id,
        }),
  });
  return batch.batch_key;
}

export default defineFunction({
  name: 'cnel-economics',
  actor: 'admin',
  accepts: request,
  check: reply,
  // Reads have no `command_id` and so give null. Lower case makes the same id in other letter case
  // count as the same command.
  idempotency: (payload) => ('command_id' in payload ? payload.command_id.toLowerCase() : null),
  handler({ payload, ...call }) {
    if (payload.action === 'list') return readPage(call, payload);
    if (payload.action === 'preview') return readTable(call, payload.batch_key);
    const id = payload.action === 'create' ? draft(call, payload) : changeDraft(call, payload);
    return readTable(call, id);
  },
  // A single table comes under `batch`, a page under `batches`, so only the former yields a key to
  // remember.
  remember: (first) => ({ batch_key: 'batch' in first ? first.batch.batch_key : '' }),
  // The repeated command sees the table as it is now, which may already be at a later revision
  // than the first answer showed.
  again: (call) => ({ ...readTable(call, call.first.batch_key), already_applied: true }),
});
