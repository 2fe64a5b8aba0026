/*
 * Serves a sample document as a PDF, looked up by its full path, or refuses with 404 when there is
 * none.
 */
import { definePage } from '../core/plainPage.ts';
import { refuse } from '../core/refusal.ts';
import { documentsPath, sampleDocument } from '../domain/economics/sampleDocuments.ts';

export default definePage({
  path: documentsPath,
  handler({ rest }) {
    const pdf = sampleDocument(documentsPath + rest) ?? refuse(404, 'document_not_found');
    return new Response(pdf, { headers: { 'content-type': 'application/pdf' } });
  },
});
