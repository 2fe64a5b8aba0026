import { useState } from 'react';
import type { CompanyOperations } from '../adapter/companyCalls.records.ts';
import { readOnlyText } from '../section/section.records.ts';
import { type SectionHost, useCompanySection } from '../section/useCompanySection.ts';
import {
  INBOUND_PAGE_SIZE,
  type InboundAction,
  type InboundInventory,
  showsInboundAction,
} from './inbound.records.ts';

export interface InboundOptions extends SectionHost {
  service: Pick<CompanyOperations, 'manageInboundRequests'>;
}

export interface InboundCommand {
  requestId: string;
  action: InboundAction;
}

export function useInboundRequests({ service, ...host }: InboundOptions) {
  /** The cursors that led to the page on screen. */
  const [trail, setTrail] = useState<string[]>([]);
  const [includeArchived, setArchived] = useState(false);
  const page = {
    limit: INBOUND_PAGE_SIZE,
    before: trail.at(-1) ?? null,
    include_archived: includeArchived,
  };
  const section = useCompanySection<InboundInventory, InboundCommand>(host, {
    name: `inbound ${JSON.stringify(page)}`,
    scopeChanged: {
      code: 'INBOUND_SCOPE_CHANGED',
      text: 'Il profilo attivo è cambiato. Riapri le richieste.',
    },
    refusedText: () => 'Operazione non valida.',
    hasConflicts: true,
    roleOf: ({ role }) => role,
    read: (who, guard) => service.manageInboundRequests({ ...who, ...page, action: 'list' }, guard),
    shows: showsInboundAction,
    prepare(command, { can_manage, requests }) {
      if (!can_manage) throw new Error(readOnlyText);
      const request = requests.find(({ id }) => id === command.requestId);
      if (!request) throw new Error('Richiesta non disponibile.');
      const sent = { ...page, ...command, expected_updated_date: request.updated_date };
      return (who, guard) => service.manageInboundRequests({ ...who, ...sent }, guard);
    },
  });

  function move(next: string[]): void {
    if (!section.saving) setTrail(next);
  }
  const cursor = section.data?.page.next_cursor;
  return {
    ...section,
    includeArchived,
    pageNumber: trail.length + 1,
    hasPrevious: trail.length > 0,
    nextPage: () => move(cursor ? [...trail, cursor] : trail),
    previousPage: () => move(trail.slice(0, -1)),
    /** From the first page. */
    refresh: async () => (trail.length > 0 ? move([]) : section.refresh()),
    setIncludeArchived(isIncluded: boolean): void {
      if (section.saving) return;
      setArchived(isIncluded);
      setTrail([]);
    },
  };
}
