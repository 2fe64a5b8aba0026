import { sendWindowEvent } from '#core/page/windowEvents.ts';
import type { CompanyOperations } from '../adapter/companyCalls.records.ts';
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

export function useCompanyTeam({ service, ...host }: TeamOptions) {
  const section = useCompanySection<TeamProjection, TeamCommand>(host, {
    name: 'team',
    scopeChanged: {
      code: 'TEAM_SCOPE_CHANGED',
      text: 'Il profilo attivo è cambiato. Riapri il team.',
    },
    noticeOf: () => 'Team aggiornato',
    reportsUncertain: true,
    roleOf: (team) => (hasLeftTeam(team) ? null : team.requester_role),
    read: (who, guard) => service.manageMembers({ ...who, action: 'list' }, guard),
    shows: showsTeamCommand,
    prepare(command, team) {
      const refusal = teamRefusalOf(command, team);
      if (refusal) throw new Error(refusal);
      return async (who, guard) => {
        const reply = await service.manageMembers({ ...command, ...who }, guard);
        if (hasLeftTeam(reply)) {
          sendWindowEvent('vesk:company-given-up', { company_id: who.companyId });
        }
        return reply;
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
