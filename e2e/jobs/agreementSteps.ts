/*
 * Brings a work agreement into being through backend calls alone, so that a test can open its
 * pages on one that exists. `draftForSara` applies, accepts and drafts, then returns `draft` and
 * `take`. Both share the `agreement` variable, which keeps the latest reply, so the next command
 * carries its id and revision.
 */
import type { Person, World } from '../harness/index.ts';
import { acceptAs, applyAsSara } from './applicationSteps.ts';

interface Agreement {
  id: string;
  revision: number;
}

const steps = 'manage_work_agreements';

/** Sara is accepted for the stand, and Giulia prepares the agreement; both go on from their other devices. */
export async function draftForSara(world: World) {
  const application_id = await applyAsSara(world);
  await acceptAs(world, 'giulia', application_id);
  const company = world.companyOf('Ferrero Legno');
  let agreement: Agreement;

  // The first call must be `create`, since any other action reads `agreement`. Anyone but Sara
  // acts for the company.
  async function take(as: Person, action: string, more: object = {}): Promise<void> {
    const { call, acting } = world.as(as);
    const reply = await call<{ agreement: Agreement }>(steps, {
      ...{ ...(as === 'sara' ? acting : company), action, mutation_id: crypto.randomUUID() },
      ...(action !== 'create' && {
        agreement_id: agreement.id,
        expected_revision: agreement.revision,
      }),
      ...more,
    });
    agreement = reply.agreement;
  }

  async function draft(total_hours: number): Promise<void> {
    const { items } = await world.as('giulia').call<{
      items: { id: string; job: Record<string, string> }[];
    }>(steps, { ...company, action: 'eligible' });
    const { date, time_start, time_end, location } = items.find(
      ({ id }) => id === application_id,
    )!.job;
    const terms = { date, time_start, time_end, location, unit_amount: 12.5, total_hours };
    // Eight hours at 12.5 make 100,00 €, four make 50,00 €.
    await take('giulia', 'create', { application_id, expected_revision: 2, notes: '', terms });
  }

  await draft(8);
  return { draft, take };
}
