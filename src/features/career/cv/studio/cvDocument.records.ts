/*
 * Describes the exchange with the CV backend function: the shape of a stored version, the fields
 * of an upload, and the commands with the checks on their replies. cvCalls is a table from which
 * the adapter builds its operations. Saving stands outside that table and shares just the function
 * name and the reply check.
 */
import { call, type CallGuard, type Operations } from '#backend/call.records.ts';
import { passed } from '#backend/commandParts.records.ts';
import { always, edge, part, type Part } from '#backend/operation.records.ts';
import {
  type Checked,
  dateTime,
  distinct,
  exact,
  flag,
  having,
  oneOf,
  text,
  uuidString,
  wholeList,
} from '#core/data/exact.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { isSecureAddress } from '#core/routing/address.ts';
import { workerContext } from '#features/worker-editor/adapter/workerFields.records.ts';
import { type CvContact, type CvTemplate, cvTemplates } from '../templates/cv.records.ts';

export const cvFunction = 'worker-cv';
/**
 * 10 MiB, or 10,485,760 bytes. The controller checks a file against it before upload, and a file
 * of exactly this size passes.
 */
export const maxCvBytes = 10 * 1024 * 1024;
export const maxCvTitle = 200;

/**
 * Taken from the template list, so a template added there is accepted in replies too.
 */
export const cvTemplate = oneOf(...cvTemplates.map(({ key }) => key));
export const cvContact = exact({ email: flag, phone: flag, location: flag, photo: flag });

export const validateCvDocument = exact({
  id: uuidString,
  title: text(1),
  template: cvTemplate,
  included_sections: wholeList(text(), 20),
  contact_options: cvContact,
  status: oneOf('active', 'archived'),
  created_date: dateTime,
  updated_date: dateTime,
  /** A command names the one it saw, and is refused if there is a newer one. */
  version: uuidString,
  operation_state: oneOf('ready', 'deletion_pending'),
});

/** A stored version of a CV. */
export type CvDocument = Checked<typeof validateCvDocument>;

export interface CvFields {
  title: string;
  template: CvTemplate;
  included_sections: readonly string[];
  contact_options: CvContact;
}

/**
 * The CV fields may be absent here; the adapter puts defaults in their place.
 */
export interface CvUpload extends ProfileTarget, Partial<CvFields> {
  file: Blob;
  /** Made once for each rendered file, so that an upload sent again makes no second version. */
  request_id: string;
}

const success = oneOf(true);
export const cvSaved = having({ success, item: validateCvDocument });

const request = (action: string, ...parts: Part[]) =>
  edge(cvFunction, 'INVALID_WORKER_CONTEXT', [workerContext, always({ action }), ...parts], {
    members: 'any',
  });

/**
 * Sends a boolean in every case: an absent option becomes false.
 */
const archivedToo = part([], (command) => ({
  include_archived: command.include_archived === true,
}));

/**
 * The reply is a bare acknowledgement without the changed item, which is why the controller reads
 * the list again after each change.
 */
const change = (action: string) =>
  call<ProfileTarget & { id: string; expected_version: string }>(
    request(action, passed('id', 'expected_version')),
  ).replies(having({ success }), 'INVALID_CV_ACK');

/**
 * A list in which an id occurs twice is refused, as rows and later commands find a version by its
 * id. A signed address must pass isSecureAddress before it is given out.
 */
export const cvCalls = {
  listCvDocuments: call<ProfileTarget & { include_archived?: boolean }>(
    request('list', archivedToo),
  )
    .replies(
      having({ success, items: distinct(wholeList(validateCvDocument), ({ id }) => id) }),
      'INVALID_CV_LIST',
    )
    .gives(({ items }) => items),
  getCvDocumentUrl: call<ProfileTarget & { id: string }>(request('get_url', passed('id')))
    .replies(having({ success, signed_url: text() }), 'INVALID_CV_URL')
    .where(({ signed_url }) => isSecureAddress(signed_url))
    .gives(({ signed_url }) => signed_url),
  archiveCvDocument: change('archive'),
  restoreCvDocument: change('restore'),
  deleteCvDocument: change('delete'),
};

export interface WorkerCvService extends Operations<typeof cvCalls> {
  saveCvDocument(upload: CvUpload, guard?: CallGuard): Promise<CvDocument>;
}
