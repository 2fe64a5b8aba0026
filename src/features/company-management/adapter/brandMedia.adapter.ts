/*
 * Sends a company's logo or cover to the backend's asset function and deletes it again when it is
 * not in use. Both methods share one backend caller and build the company context the same way, so
 * a command for another kind of context is refused here. An upload carries a request id, which a
 * later discard can use to find the asset when its id is not known. If the delete is refused as a
 * conflict, the company record is read to tell a picture in use from an unexplained refusal.
 */
import { type CallableClient, createBackendCaller } from '#backend/caller.ts';
import { createBackendError, errorStatus } from '#core/data/errors.ts';
import { checkReply, having, oneOf, record, text, uuidString } from '#core/data/exact.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { contextRefusal, requireFitting } from './companyFields.records.ts';

interface BrandAsset {
  context_type: ContextType;
  context_id: string;
  expected_account_id?: string;
  request_id?: string;
}

const assets = 'company-profile-assets';
/**
 * The pattern needs one character that is not a space, so a blank id is refused, while ' c1 '
 * passes and is trimmed in `contextOf`.
 */
const companyContext = having({ context_type: oneOf('company'), context_id: text(1, 120, /\S/) });
const stored = having({ item: having({ id: text(1) }) });
const managed = having({ company: record });

const contextOf = (asset: BrandAsset) => ({
  context_type: 'company',
  context_id: requireFitting(asset, companyContext, contextRefusal).context_id.trim(),
});
const idOf = ({ data }: { data: unknown }) =>
  checkReply(stored, data, 'BACKEND_UNAVAILABLE').item.id;

/** Logos and covers on their way to the backend, and out again when nobody keeps them. */
export function createBrandMediaAdapter(client: CallableClient) {
  const backend = createBackendCaller(client);

  async function uploadProfileMedia(upload: BrandAsset & { file: Blob; purpose?: string }) {
    const { file, purpose = '', expected_account_id: expectedAccountId } = upload;
    if (!(file instanceof Blob)) throw createBackendError(400, 'ASSET_FILE_REQUIRED');
    const request_id = requireFitting(upload.request_id, uuidString, 'ASSET_REQUEST_ID_REQUIRED');
    // The context is checked here, before the form is built, and every value is text because form
    // fields carry nothing else.
    const fields = { ...contextOf(upload), action: 'save', purpose, request_id };
    const form = new FormData();
    for (const [name, value] of Object.entries(fields)) form.append(name, value);
    form.append('file', file, 'asset');
    return { id: idOf(await backend.edge(assets, form, { expectedAccountId })) };
  }

  async function discardProfileMedia(
    upload: BrandAsset & { id?: string | null },
  ): Promise<{ discarded?: true; referenced?: true }> {
    const options = { expectedAccountId: upload.expected_account_id };
    const ask = (command: object) =>
      backend.edge(assets, { ...contextOf(upload), ...command }, options);
    // Only a null or missing id leads to the lookup by request id.
    const id =
      upload.id ?? idOf(await ask({ action: 'get_status', request_id: upload.request_id }));
    try {
      await ask({ action: 'delete', id });
      return { discarded: true };
    } catch (error) {
      // Only a 409 goes on to the check below; any other failure reaches the caller unchanged.
      if (errorStatus(error) !== 409) throw error;
    }
    // A save whose answer was lost may have put the picture to use.
    const asked = { companyId: upload.context_id };
    const { data } = await backend.rpc('get_company_management', asked, options);
    // A reply without a company record leaves both ids undefined, so nothing matches and the
    // discard ends in the reconciliation error.
    const { logo_asset_id, cover_asset_id } = managed(data) ? data.company : {};
    if (id === logo_asset_id || id === cover_asset_id) return { referenced: true };
    throw createBackendError(409, 'MEDIA_RECONCILIATION_REQUIRED');
  }

  return Object.freeze({ uploadProfileMedia, discardProfileMedia });
}
