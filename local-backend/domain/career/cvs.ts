/*
 * Checks and carries out the commands on a worker's stored CVs: listing, giving an address for the
 * file, saving, archiving, restoring and deleting. `cvCommand` decides the shape of what is sent,
 * and `manageCv` then branches on its `action`. Each row points to one media asset, so saving and
 * deleting also renew the list of files kept for the worker. Changes to an existing CV must name
 * the version they were based on, and archiving or restoring gives it a new one.
 */
import {
  also,
  type Checked,
  either,
  exact,
  flag,
  list,
  oneOf,
  type Rule,
  text,
  uuid,
  uuidString,
} from '#core/data/exact.ts';
import { parseJson } from '#core/data/guards.ts';
import {
  cvContact,
  type CvDocument,
  cvTemplate,
  maxCvBytes,
  maxCvTitle,
} from '#features/career/cv/studio/cvDocument.records.ts';
import { refuse } from '../../core/refusal.ts';
import { type Account, newId, type Tools } from '../../core/tools.ts';
import { actingMembers } from '../contexts.ts';
import { visibleText } from '../texts.ts';

/** A form carries only texts. */
const jsonOf = (rule: Rule<unknown>) => also(text(1, 2000), (sent) => rule(parseJson(sent)));

/**
 * Sections and contact options are checked as JSON but go into the row as text; `cvRecord` parses
 * them again on the way out.
 */
const save = exact({
  ...actingMembers,
  action: oneOf('save'),
  title: visibleText(1, maxCvTitle),
  template: cvTemplate,
  request_id: uuidString,
  included_sections: jsonOf(list(text(1, 40), 20)),
  contact_options: jsonOf(cvContact),
});
/**
 * `expected_version` is the version that the sender last saw; a change made in between causes a
 * refusal instead of being overwritten.
 */
const change = exact({
  ...actingMembers,
  action: oneOf('archive', 'restore', 'delete'),
  id: uuid,
  expected_version: uuid,
});
const read = either(
  exact({ ...actingMembers, action: oneOf('list'), include_archived: flag }),
  exact({ ...actingMembers, action: oneOf('get_url'), id: uuid }),
);
export const cvCommand = either(read, either(save, change));

interface CvRow extends Pick<CvDocument, 'id' | 'title' | 'template' | 'status' | 'version'> {
  asset_id: string;
  included_sections: string;
  contact_options: string;
  created_at: string;
  updated_at: string;
}

type Call = Tools & { account: Account };

/**
 * `rowid` settles the order of CVs created at the same moment, the later insert first.
 */
const cvsOf = ({ db }: Call, workerId: string) =>
  db.all<CvRow>(
    'SELECT * FROM career_cv WHERE worker_id = ? ORDER BY created_at DESC, rowid DESC',
    workerId,
  );

const cvRecord = ({ id, title, template, status, version, ...row }: CvRow): CvDocument => ({
  ...{ id, title, template, status, version },
  included_sections: JSON.parse(row.included_sections),
  contact_options: JSON.parse(row.contact_options),
  created_date: row.created_at,
  updated_date: row.updated_at,
  // Row and file go in one transaction, so no deletion is ever half done.
  operation_state: 'ready',
});

export function manageCv(call: Call, workerId: string, sent: Checked<typeof cvCommand>): object {
  if (sent.action === 'save') return { item: cvRecord(saveCv(call, workerId, sent)) };
  // Looking only among this worker's rows makes the CV of another worker look the same as one that
  // does not exist.
  const cvs = cvsOf(call, workerId);
  if (sent.action === 'list') {
    const shown = cvs.filter(({ status }) => sent.include_archived || status === 'active');
    return { items: shown.map(cvRecord) };
  }
  const cv = cvs.find(({ id }) => id === sent.id);
  if (sent.action === 'get_url') {
    if (!cv) return refuse(404, 'cv_not_found');
    // An archived CV is still found, but its file gets no address until it is restored.
    if (cv.status !== 'active') refuse(409, 'cv_changed');
    return call.media.address(call.media.find(cv.asset_id)!, 300);
  }
  // Deleting what is already gone succeeds, so a repeated delete does no harm. This has to come
  // before the version check, which would answer 409 for a missing CV.
  if (!cv && sent.action === 'delete') return {};
  // Also catches a missing CV on archive and restore, since `undefined` never equals the version
  // sent.
  if (cv?.version !== sent.expected_version) return refuse(409, 'cv_changed');
  if (sent.action === 'delete') {
    // The row goes first: `keepFiles` reads the table again, and would otherwise still list the
    // asset that is about to be discarded.
    call.db.run('DELETE FROM career_cv WHERE id = ?', cv.id);
    keepFiles(call, workerId);
    call.media.discard(cv.asset_id);
  } else {
    const status = sent.action === 'archive' ? 'archived' : 'active';
    call.db.update('career_cv', cv.id, { status, version: newId(), updated_at: call.now });
  }
  return {};
}

function saveCv(call: Call, workerId: string, sent: Checked<typeof save>): CvRow {
  const { db, media, files, account, now } = call;
  // Without a file the refusal comes while the arguments are built, before anything is stored.
  const { id: asset_id } = media.store({
    accountId: account.id,
    purpose: 'worker-cv',
    requestId: sent.request_id,
    bytes: (files.file ?? refuse(400, 'file_required')).bytes,
    types: ['application/pdf'],
    maxBytes: maxCvBytes,
  });
  // A function because it is asked twice: before the insert, to see whether this asset already has
  // a CV, and after it, to return the row as the database holds it. When `store` gives an asset
  // that has a row, that row is returned unchanged and no second CV appears.
  const stored = () => db.get<CvRow>('SELECT * FROM career_cv WHERE asset_id = ?', asset_id);
  if (!stored()) {
    const { title, template, included_sections, contact_options } = sent;
    db.insert('career_cv', {
      ...{ id: newId(), worker_id: workerId, asset_id, version: newId() },
      ...{ title: title.trim(), template, included_sections, contact_options },
      ...{ created_at: now, updated_at: now },
    });
    keepFiles(call, workerId);
  }
  return stored()!;
}

/**
 * Passes on the whole list and not a difference, archived CVs included, so it must run after each
 * insert or delete.
 */
function keepFiles(call: Call, workerId: string): void {
  const assets = cvsOf(call, workerId).map(({ asset_id }) => asset_id);
  call.media.keep(`worker-cv:${workerId}`, assets);
}
