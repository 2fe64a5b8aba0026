/*
 * Plays out references, endorsements, practical tests and the links from skills to evidence, each
 * through the same actions the people involved would take. The lists come from proofs.ts; the code
 * here adds the clock, the acting side and the expected revision. The four parts run one after
 * another because they share one clock, and because the links look up evidence by title, including
 * the tests sown just before.
 */
import type { OwnerEvidenceCatalog } from '#features/proofs/evidence/catalog.records.ts';
import { skillKey } from '#features/worker-profile/sections/evidence.records.ts';
import { newId } from '../core/tools.ts';
import { endorsements, links, references, tests } from './proofs.ts';
import { defineSeed, type World } from './world.ts';

const source_scope = 'connections';

async function sowReferences(world: World): Promise<void> {
  for (const { about, by, days, message = '', written, isPublic } of references) {
    const [worker, author] = [world.through(about), world.through(by)];
    // Both sides work on the same reference, so the revision runs on across them: the worker asks
    // at 0, the author submits at 1, the worker accepts at 2.
    const take = (who: typeof worker, expected_revision: number, step: object) =>
      who.act<{ reference: { id: string } }>('manage_professional_reference', {
        ...{ source_scope, expected_revision },
        ...step,
      });
    world.daysAgo(days, '09:40');
    const { reference } = await take(worker, 0, {
      action: 'request',
      author_context_type: author.type,
      author_context_id: author.id,
      request_message: message,
    });
    const reference_id = reference.id;
    // The answer comes the next evening: asked 10 days ago at 09:40, written 9 days ago at 18:10.
    world.daysAgo(days - 1, '18:10');
    if (written) await take(author, 1, { action: 'submit', reference_id, ...written });
    // The 2 holds only after a submit, so an entry with isPublic also needs its written part.
    if (isPublic) await take(worker, 2, { action: 'accept', reference_id, is_public: true });
  }
}

async function sowEndorsements(world: World): Promise<void> {
  for (const { about, by, skill, comment, days, isPublic } of endorsements) {
    const worker = world.through(about);
    const ofWorker = { source_scope, worker_profile_id: worker.id };
    world.daysAgo(days, '12:15');
    const { endorsement } = await world
      .through(by)
      .act<{ endorsement: { id: string } }>('manage_skill_endorsements', {
        ...ofWorker,
        action: 'create',
        skill_key: skillKey(skill),
        comment,
        expected_revision: 0,
      });
    // Without isPublic the endorsement stays as its author created it, not yet moderated by the
    // worker.
    if (!isPublic) continue;
    await worker.act('manage_skill_endorsements', {
      ...{ ...ofWorker, endorsement_id: endorsement.id, expected_revision: 1 },
      ...{ action: 'moderate', decision: 'approved', is_public: true },
    });
  }
}

async function sowTests(world: World): Promise<void> {
  for (const { by, to, days, task, steps } of tests) {
    const [company, worker] = [world.through(by), world.through(to)];
    world.daysAgo(days, '10:30');
    const { item } = await company.act<{ item: { id: string } }>('manage_practical_test_result', {
      ...{ action: 'propose', worker_context_id: worker.id, request_id: newId() },
      ...{ commercial_use_policy: 'prohibited', ...task },
    });
    // Proposing leaves the test at revision 1, and each step must raise it by one. With days at 8,
    // three steps fall 7, 6 and 5 days ago and expect 1, 2 and 3. An entry needs at least as many
    // days as steps, or the last ones land in the future.
    for (const [index, step] of steps.entries()) {
      world.daysAgo(days - index - 1, '17:00');
      // Reviews are the company's part; every other step is the worker's.
      await (step.action === 'review' ? company : worker).act('manage_practical_test_result', {
        ...{ practical_test_id: item.id, expected_revision: index + 1 },
        ...step,
      });
    }
  }
}

async function sowLinks(world: World): Promise<void> {
  world.daysAgo(5, '21:00');
  for (const [login, skill, title, public_note = ''] of links) {
    const { act } = world.through(login);
    // A title found among the tests sends the search to the practical tests, any other to the
    // profile.
    const isTest = tests.some(({ task }) => task.title === title);
    const scope = { source_scope: isTest ? 'practical_tests' : 'profile' };
    // The catalogue is listed anew for each link, because linking must quote its current revision
    // and an earlier link may have changed it.
    const catalog = await act<OwnerEvidenceCatalog>('manage_skill_evidence', {
      ...scope,
      action: 'list',
    });
    // The title must match exactly; without a match, reading source.type below throws.
    const source = catalog.sources.find((one) => one.title === title)!;
    await act('manage_skill_evidence', {
      ...{ ...scope, action: 'link', expected_catalog_revision: catalog.catalog_revision },
      ...{ skill_key: skillKey(skill), evidence_type: source.type, source_id: source.id },
      ...{ visibility: 'public', use_for_matching: true, public_note, owner_note: '' },
    });
  }
}

export default defineSeed(async (world) => {
  // Awaiting each part keeps one from moving the clock under another.
  for (const sow of [sowReferences, sowEndorsements, sowTests, sowLinks]) await sow(world);
});
