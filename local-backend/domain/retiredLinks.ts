import { exact, oneOf, record, uuid } from '#core/data/exact.ts';
import { defineProcedure } from '../core/procedure.ts';
import { refuse } from '../core/refusal.ts';

const receiptCommand = exact({ action: oneOf('status', 'cancel'), operation_id: uuid });

/**
 * Clients may still ask for the receipt of a link with an older account. Such links were retired
 * before this backend's first day, so it knows of none.
 */
export const defineRetiredLink = (name: string) =>
  defineProcedure({
    name,
    actor: 'account',
    accepts: receiptCommand,
    check: record,
    handler: () => refuse(404, 'operation_not_found'),
  });
