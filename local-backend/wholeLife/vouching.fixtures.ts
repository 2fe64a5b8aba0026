/*
 * Lets people judge one another: a block, references, endorsements, a practical test, a review and
 * a company's notes on a talent. Most steps go through an actor's commands, while the review is
 * written straight through the backend. Where a thing changes several times, each command states
 * the revision it expects, so the steps cannot be swapped or repeated without new numbers.
 */
import { newId } from '../core/tools.ts';
import { ownerOfAlias } from '../domain/aliases.ts';
import { addReview } from '../domain/reviews.ts';
import { type Actor, type Life, said } from './actor.fixtures.ts';

export async function meetOthers({ backend, luca, chiara, ferrero, employer }: Life) {
  // Davide is no actor of the Life, so his context is read from the database; without that alias
  // the next command fails on null or undefined.
  const davide = ownerOfAlias(backend.db, 'davide.esposito')!;
  await luca.act('manage_context_block', {
    ...{ action: 'block', target_context_type: 'worker', target_context_id: davide.context_id },
  });

  // Takes one reference through its whole course: the worker asks at revision 0, the author
  // submits at 1, the worker accepts at 2 and makes it public. The id exists only after the first
  // reply.
  const reference = async (worker: Actor, author: Actor, words: string) => {
    const take = (who: Actor, expected_revision: number, step: object) =>
      who.act('manage_professional_reference', {
        ...{ source_scope: 'connections', expected_revision },
        ...step,
      });
    const request = { author_context_type: 'worker', author_context_id: author.id };
    const asked = await take(worker, 0, { action: 'request', ...request, request_message: words });
    const of = { reference_id: asked.reference.id };
    const text = `${words}. Lavora con cura, spiega ogni scelta e consegna nel giorno promesso.`;
    const written = { reference_text: text, highlighted_skills: [] };
    await take(author, 1, { action: 'submit', ...of, ...written });
    await take(worker, 2, { action: 'accept', ...of, is_public: true });
  };
  // Both directions are played, so Luca has one reference about himself and one he wrote.
  await reference(luca, chiara, said('Referenza per Luca'));
  await reference(chiara, luca, said('Referenza di Luca'));
  // Endorses the first skill that the worker's list offers. The key is read from that list, so a
  // worker without skills would make this throw.
  const endorse = async (who: Actor, worker: Actor, comment: string) => {
    const target = { source_scope: 'connections', worker_profile_id: worker.id };
    const { skills } = await who.act('manage_skill_endorsements', {
      ...{ ...target, action: 'list_target' },
    });
    await who.act('manage_skill_endorsements', {
      ...{ ...target, action: 'create', skill_key: skills[0].skill_key, expected_revision: 0 },
      comment,
    });
  };
  await endorse(luca, chiara, said('Lo confermo: ha mani d’oro'));
  await endorse(chiara, luca, 'Lo confermo: ha un occhio raro');
  const { item } = await ferrero.act('manage_practical_test_result', {
    ...{ action: 'propose', worker_context_id: luca.id, request_id: newId() },
    ...{
      skill_name: 'Postproduzione',
      title: 'Una prova',
      objective: 'Vedere',
      instructions: 'Fai',
    },
    ...{ expected_duration_minutes: 30, commercial_use_policy: 'prohibited' },
  });
  // The answer needs the id from the proposal and expects revision 1, the state before anybody has
  // responded.
  await luca.act('manage_practical_test_result', {
    ...{ action: 'respond', practical_test_id: item.id, expected_revision: 1 },
    ...{ accepted: true, commercial_use_consent: false, note: said('Volentieri') },
  });
  const review = { author: luca.party, recipient: ferrero.party, rating: 5 };
  backend.command((tools) => addReview(tools, { ...review, review_text: said('Bravi tutti') }));

  const talent = { opportunity_scope: 'career', talent_context_id: chiara.id };
  await employer.act('manage_radar_preferences', { action: 'update', participation: 'active' });
  // Every command gets its own client_request_id, while the talent stays the same.
  const select = (command: object) =>
    employer.act('manage_company_talent_pipeline', {
      ...{ ...talent, client_request_id: newId() },
      ...command,
    });
  // Saving expects 0, and each note then raises the number by one: the private note expects 1, the
  // team's note 2. A further step would have to expect 3.
  await select({ action: 'save', source: 'radar', expected_revision: 0 });
  const note = { action: 'note', note_type: 'general' };
  const own = { note: said('Da richiamare'), visibility: 'private' };
  await select({ ...note, ...own, expected_revision: 1 });
  const shared = { note: 'Parla bene di legno', visibility: 'team' };
  await select({ ...note, ...shared, expected_revision: 2 });
  return { practicalTest: item.id as string };
}
