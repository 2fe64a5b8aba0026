/*
 * Gives Luca a filled profile and a working life: skills, documents and a CV, then a job with an
 * applicant, an agreement, an application of his own and a saved search. Files are uploaded before
 * the records that name them. Revisions and versions come from earlier replies where a list offers
 * them, and are otherwise counted by hand along the steps.
 */
import { skillKey } from '#features/worker-profile/sections/evidence.records.ts';
import { newId } from '../core/tools.ts';
import { publicationOf } from '../seed/jobs/demoJob.ts';
import { flashJobs } from '../seed/jobs/engagements.ts';
import { type Actor, type Life, pdf, type Reply, said } from './actor.fixtures.ts';

export async function keepProfile({ luca }: Life) {
  const save = (patch: object) => luca.act('update_worker_profile_core', { patch });
  const portrait = await luca.upload('worker-profile-assets', { purpose: 'avatar' });
  const diploma = await luca.upload(
    'worker-profile-assets',
    { purpose: 'education_document' },
    pdf(),
  );
  // Kept in one constant because it returns three times: as a technical skill, as the description
  // of the work experience, and through skillKey in the evidence link.
  const skill = said('Ritratti');
  await save({
    bio: said('Fotografo'),
    phone: said('333'),
    profile_image_asset_id: portrait,
    technical_skills: [{ name: skill }, { name: 'Postproduzione' }],
    education: [{ title: said('Accademia'), file_asset_ids: [diploma] }],
    work_experiences: [{ title: said('Assistente'), description: skill }],
  });
  // The alias changes and then changes back. The order matters: other scenes mention him as
  // luca.gattuso, so that one must be saved last.
  for (const alias of ['gattuso.luca', 'luca.gattuso']) await save({ alias });
  await luca.act('manage_worker_tax_profile', {
    action: 'save',
    profile: { enabled: true, legal_name: said('Gattuso'), fiscal_address: said('Via Roma 1') },
  });
  // Upload fields travel as text, so the list and the options are written as JSON strings.
  const fields = {
    ...{ title: said('CV'), template: 'quillorant', included_sections: '["bio"]' },
    contact_options: '{"email":true,"phone":false,"location":true,"photo":true}',
  };
  const cv = await luca.upload('worker-cv', fields, pdf());
  const scope = { source_scope: 'profile' };
  // Listing comes after the save, since the work experience stored there is the source to be
  // linked, and the link must state the catalog revision read here.
  const catalog = await luca.act('manage_skill_evidence', { ...scope, action: 'list' });
  const source = catalog.sources.find((one: Reply) => one.type === 'work_experience');
  await luca.act('manage_skill_evidence', {
    ...{ ...scope, action: 'link', expected_catalog_revision: catalog.catalog_revision },
    ...{ skill_key: skillKey(skill), evidence_type: source.type, source_id: source.id },
    ...{ visibility: 'private', use_for_matching: false },
    ...{ public_note: said('Nota'), owner_note: said('Appunto') },
  });
  return { diploma, cv };
}

export async function offerWork({ backend, luca, sara, ferrero }: Life) {
  const { db, clock } = backend;
  // Borrows a demo job published under Luca's alias and replaces only its title and description.
  const demo = flashJobs.find(({ by }) => by[1] === 'luca.gattuso')!;
  const texts = { title: said('Assistente di studio'), description: said('Due giorni') };
  const sent = publicationOf(db, clock.ms(), { ...demo, ...texts })!;
  const { job } = await luca.call('create_job_request', sent);
  // Takes the id, scope and revision from the job itself, so it works alike for a job from a reply
  // and for a row read from the database.
  const apply = async (who: Actor, wanted: Reply, message: string) => {
    const { id: job_request_id, opportunity_scope, revision: expected_revision } = wanted;
    const of = { job_request_id, opportunity_scope, expected_revision };
    const application = { action: 'apply', ...of, submission_id: newId(), message };
    return (await who.act('manage_job_applications', application)).application;
  };
  const { id: application_id } = await apply(sara, job, 'Eccomi');
  const decision = { action: 'decide', application_id, status: 'accettata' };
  // Sara's application stands at 1 when Luca decides. The agreement below expects 2, so it must
  // follow exactly this one change.
  const once = { mutation_id: newId(), expected_revision: 1 };
  await luca.act('manage_job_applications', { ...decision, ...once });
  const { conversation_id } = await luca.act('start_application_conversation', { application_id });
  const message = { conversation_id, client_id: newId(), content: said('Benvenuta') };
  await luca.act('manage_chat_messages', { action: 'send', ...message });
  // The terms repeat the job's own date, times and place, with its lowest pay as the unit amount;
  // only the 8 hours are set by hand.
  const { date, time_start, time_end, location, compensation_min: unit_amount } = job;
  const terms = { date, time_start, time_end, location, unit_amount, total_hours: 8 };
  const { agreement } = await luca.act('manage_work_agreements', {
    ...{ action: 'create', application_id, terms, notes: said('Portare il treppiede') },
    ...{ mutation_id: newId(), expected_revision: 2 },
  });
  // Looks for an open job of ferrero's that Luca has not applied to yet, so that his application
  // is not a second one. If there is none, apply fails when it takes the job apart.
  const open = db.get<Reply>(
    `SELECT * FROM job_request WHERE author_id = ? AND status = 'aperta' AND id NOT IN
       (SELECT job_id FROM job_application WHERE applicant_id = ?)`,
    ferrero.id,
    luca.id,
  )!;
  const application = await apply(luca, open, said('Vorrei provare'));
  const saved = { action: 'list', search_type: 'jobs' };
  // Creating a search needs the write version and the inventory revision, which the list gives.
  const { write_access, inventory_revision } = await luca.act('manage_saved_searches', saved);
  // Filters are copied from a search already stored, as JSON text, hence the parse below.
  const { filters } = db.get<Reply>('SELECT filters FROM job_saved_search')!;
  // The action 'create' stands after the spread and so replaces 'list'.
  await luca.act('manage_saved_searches', {
    ...{ ...saved, action: 'create', name: said('Vicino a casa'), filters: JSON.parse(filters) },
    ...{ expected_revision: 0, expected_inventory_revision: inventory_revision },
    ...{ expected_write_version: write_access.version, mutation_id: newId() },
  });
  // Here application is the one Luca sent, and received is Sara's to him.
  return {
    job: job.id,
    application: application.id,
    received: application_id,
    jobChat: conversation_id,
    agreement: agreement.id,
  };
}
