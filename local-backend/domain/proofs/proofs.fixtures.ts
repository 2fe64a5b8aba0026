/*
 * Sets up the demo backend without proofs and hands out parties, each of whom works through the
 * proof adapters with their own client. openProofs has to run first, because it empties the proof
 * tables that the parties then fill. A party comes with helpers bound to proof descriptors: a read
 * gives the current list, a choice made on it becomes a command, and the command is written back.
 * All parties of one call share the same database, so what one writes is there for the others to
 * read.
 */
import type { ProfileTarget } from '#core/routing/paths.ts';
import { skillEvidenceDescriptor } from '#features/proofs/evidence/evidenceCommands.records.ts';
import {
  createEvidenceAdapter,
  createPracticalTestAdapter,
  createReferenceAdapter,
} from '#features/proofs/proofs.adapter.ts';
import { referenceDescriptor } from '#features/proofs/references/referenceCommands.records.ts';
import type { ProofKindDescriptor } from '#features/proofs/workflow/workflow.records.ts';
import { openPeople } from '../posts/people.fixtures.ts';

/** The demo people without proofs or connections. They read and send as the screens do. */
export async function openProofs() {
  const backend = await openPeople();
  // Each table name is completed with the prefix proof_, so a further kind of proof needs its own
  // entry here to start empty.
  for (const table of ['reference', 'endorsement', 'practical_test', 'evidence']) {
    backend.db.run(`DELETE FROM proof_${table}`);
  }

  async function party(login: string, alias?: string) {
    const person = await backend.person(login, alias);
    const acting = { ...person.acting, expected_account_id: person.account.id };
    const evidence = createEvidenceAdapter(person.client);
    const { manageConnectionEndorsements: endorsements } = evidence;
    const owned = {
      ...evidence,
      managePracticalTest: createPracticalTestAdapter(person.client).manage,
      // The undefined stands after the spread, so it replaces an expected_account_id that the
      // command already carries.
      manageRadarPreferences: (command: object) =>
        person.act('manage_radar_preferences', { ...command, expected_account_id: undefined }),
      getCompanyManagement: ({ companyId }: { companyId: string }) =>
        person.call('get_company_management', { companyId }),
    };

    function bind<Service, Data, Choice, Command>(
      kind: ProofKindDescriptor<Service, Data, Choice, Command>,
      service: Service,
      target?: ProfileTarget,
    ) {
      const read = () =>
        kind.list(service, { acting, target, previewAsVisitor: false, guard: {}, after: null });
      // Reads anew for each command, so that it is built on the list as it is now. A descriptor
      // without an operation makes this throw, and one without a write makes send throw.
      const build = async (choice: Choice) => kind.operation!(await read(), choice, acting);
      const send = (command: Command) => kind.write!(service, command, acting);
      return { read, build, send, choose: async (choice: Choice) => send(await build(choice)) };
    }

    const services = {
      owned,
      references: createReferenceAdapter(person.client),
      endorsements: { getData: endorsements, manage: endorsements },
      publicEvidence: { getData: evidence.getVisibleEvidence },
    };
    // Later entries win: id, bind and services replace members of the same name that come from
    // person.
    return {
      ...person,
      ...{ id: person.party.id, bind, services },
      references: bind(referenceDescriptor, services.references),
      sources: bind(skillEvidenceDescriptor('profile'), owned),
      testSources: bind(skillEvidenceDescriptor('practical_tests'), owned),
    };
  }
  return { ...backend, party };
}

export type ProofParty = Awaited<ReturnType<Awaited<ReturnType<typeof openProofs>>['party']>>;
