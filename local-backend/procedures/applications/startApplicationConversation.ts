/*
 * Opens the conversation between the two sides of an accepted application and answers with its id.
 * The application must first be one the context may reach, then accepted, and the two must still
 * be in contact; the first condition that fails decides the refusal.
 */
import { exact, having, text } from '#core/data/exact.ts';
import { receiptMembers } from '#features/jobs/applications/jobApplication.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import {
  areInContact,
  counterpartOf,
  requireApplication,
} from '../../domain/applications/applications.ts';
import { openConversation } from '../../domain/chat/conversations.ts';
import { actingMembers, answerTo } from '../../domain/contexts.ts';
import { findJob } from '../../domain/jobs/announcements.ts';

const command = exact({ ...actingMembers, application_id: text(1, 120) });
const reply = having({ ...receiptMembers, application_id: text(1), conversation_id: text(1) });

export default defineProcedure({
  name: 'start_application_conversation',
  actor: 'context',
  onlyLooks: true,
  accepts: command,
  check: reply,
  handler(call) {
    const { db, context, payload } = call;
    const row = requireApplication(db, context, payload.application_id);
    const other = counterpartOf(row, context);
    if (row.status !== 'accettata') refuse(409, 'application_not_accepted');
    if (!areInContact(db, context.id, other.id)) refuse(409, 'contact_unavailable');
    // Counts on the application's job still being there: without a row, taking the title would
    // throw. The title goes to the conversation with the application's id.
    const { title } = findJob(db, row.job_id)!;
    const conversation_id = openConversation(call, context, other, { id: row.id, title });
    return { ...answerTo(context), application_id: row.id, conversation_id };
  },
});
