/*
 * Reads, saves or deletes the acting worker's fiscal record, kept as one JSON text for each
 * worker. The stored row is fetched first whatever the action, since all three need to know
 * whether it exists. Reading and saving then share one profile object and one reply.
 */
import { either, exact, flag, oneOf, optional, text } from '#core/data/exact.ts';
import {
  taxDeleteReply,
  taxProfileDefaults,
  taxProfileReply,
  taxRefusal,
  taxTextFields,
  type WorkerTaxProfile,
} from '#features/worker-editor/fiscal/taxProfile.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { ownWorkerId } from '../../domain/workerEditor/ownProfile.ts';
import { taxCompletion, taxFaults } from '../../domain/workerEditor/taxRules.ts';

const command = exact({
  ...actingMembers,
  action: oneOf('get', 'save', 'delete'),
  profile: optional(
    exact({
      ...Object.fromEntries(taxTextFields.map((name) => [name, optional(text(0, 300))])),
      enabled: optional(flag),
    }),
  ),
});
/**
 * Three shapes can leave the handler: the profile, the receipt of a deletion, and the list of
 * faults.
 */
const reply = either(taxProfileReply, either(taxDeleteReply, taxRefusal));

export default defineProcedure({
  name: 'manage_worker_tax_profile',
  actor: 'context',
  accepts: command,
  check: reply,
  handler({ db, context, payload: { action, profile: given } }) {
    const id = ownWorkerId(context);
    const row = db.get<{ record: string }>(
      'SELECT record FROM worker_tax_profile WHERE id = ?',
      id,
    );
    if (action === 'delete') {
      db.run('DELETE FROM worker_tax_profile WHERE id = ?', id);
      return { ok: true as const, deleted: Boolean(row) };
    }
    // Stored values lie over the defaults, so a worker without a record still gets a complete
    // profile.
    const profile: WorkerTaxProfile = { ...taxProfileDefaults, ...(row && JSON.parse(row.record)) };
    if (action === 'save') {
      // Only the fields sent are replaced, and the rules below judge the merged result, so a fault
      // in an older stored field can stop the save as well.
      Object.assign(profile, given ?? refuse(400, 'tax_profile_required'));
      // Trimming comes before the check, so that what is checked is exactly what gets stored.
      for (const name of taxTextFields) profile[name] = profile[name].trim();
      const faults = taxFaults(profile);
      if (Object.keys(faults).length > 0) {
        // Returned as a reply and not thrown through `refuse`, so that each field's fault reaches
        // the form. Nothing has been written at this point.
        return { error: 'tax_profile_invalid', validation_errors: faults };
      }
      db.run(
        'INSERT OR REPLACE INTO worker_tax_profile VALUES (?, ?)',
        id,
        JSON.stringify(profile),
      );
    }
    // `row` dates from before the write, so on a first save it is still empty and the action has
    // to vouch for the record.
    return {
      ok: true as const,
      exists: Boolean(row) || action === 'save',
      privacy: 'owner_only' as const,
      profile,
      completion: taxCompletion(profile),
    };
  },
});
