/*
 * Reads the privacy requests that one account made in one context, and finds one of them by its
 * id.
 */
import type { Actors } from '../../core/actors.ts';
import { refuse } from '../../core/refusal.ts';
import type { Tools } from '../../core/tools.ts';

type Call = Tools & Actors['context'];

export interface RequestRow {
  id: string;
  account_id: string;
  context_type: string;
  context_id: string;
  request_type: string;
  status: string;
  is_open: number;
}

/** A request is its author's own, also in a company. The newest comes first. */
export const ownRequests = ({ db, account, context }: Call) =>
  db.all<RequestRow>(
    'SELECT * FROM privacy_request WHERE account_id = ? AND context_id = ? ORDER BY rowid DESC',
    account.id,
    context.id,
  );

/**
 * It searches the caller's own list only, so another account's id gives the same 404 as an unknown
 * one.
 */
export const ownRequest = (call: Call, id: string) =>
  ownRequests(call).find((request) => request.id === id) ?? refuse(404, 'request_not_found');
