import { isRefusedWrite } from '#core/data/refusals.ts';
import type { CompanyOperations } from '../adapter/companyCalls.records.ts';
import { giveUp } from '../lifecycle/lifecycleService.adapter.ts';
import { type SectionHost, useCompanySection } from '../section/useCompanySection.ts';
import {
  hasLeftTeam,
  showsTeamCommand,
  type TeamCommand,
  type TeamProjection,
  teamRefusalOf,
} from './team.records.ts';

export interface TeamOptions extends SectionHost {
  service: Pick<CompanyOperations, 'manageMembers'>;
}

/**
 * The company whose reply to a removal was lost, also for a screen that opens later. Only who can still
 * read its team was not the one removed.
 */
let maybeLeft: string | null = null;

export function useCompanyTeam({ service, ...host }: TeamOptions) {
  /**
   * Who removes themselves learns that from the reply alone. Their rights may end before it arrives, and
   * nobody must tell them then that others did it.
   */
  async function remove(companyId: string, send: () => Promise<TeamProjection>) {
    giveUp(companyId);
    try {
      const reply = await send();
      if (!hasLeftTeam(reply)) giveUp(null);
      return reply;
    } catch (failure) {
      if (isRefusedWrite(failure)) giveUp(null);
      else maybeLeft = companyId;
      throw failure;
    }
  }

  const section = useCompanySection<TeamProjection, TeamCommand>(host, {
    name: 'team',
    scopeChanged: {
      code: 'TEAM_SCOPE_CHANGED',
      text: 'Il profilo attivo è cambiato. Riapri il team.',
    },
    noticeOf: () => 'Team aggiornato',
    reportsUncertain: true,
    roleOf: (team) => (hasLeftTeam(team) ? null : team.requester_role),
    async read(who, guard) {
      const team = await service.manageMembers({ ...who, action: 'list' }, guard);
      if (maybeLeft === who.companyId) {
        giveUp(null);
        maybeLeft = null;
      }
      return team;
    },
    shows: showsTeamCommand,
    prepare(command, team) {
      const refusal = teamRefusalOf(command, team);
      if (refusal) throw new Error(refusal);
      return (who, guard) => {
        const send = () => service.manageMembers({ ...command, ...who }, guard);
        return command.action === 'remove' ? remove(who.companyId, send) : send();
      };
    },
  });

  async function search(query: string) {
    const found = await section.ask(
      (who, guard) => service.manageMembers({ ...who, action: 'search_users', query }, guard),
      (reply) => reply.requester_role,
    );
    return found.users;
  }
  const isOutside = section.data !== null && hasLeftTeam(section.data);
  return { ...section, search, ...(isOutside && { phase: 'error' as const, data: null }) };
}

export type CompanyTeam = ReturnType<typeof useCompanyTeam>;
