/*
 * Runs the inbox of received requests on top of the shared company section. It adds an archive
 * filter and cursor paging, and builds from them one page object that goes into the section's
 * name, its reads and its changes. Paging, filter and restart wait until no save is running.
 */
import { useState } from 'react';
import { useCursorPages } from '#core/hooks/useCursorPages.ts';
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
  const [includeArchived, setArchived] = useState(false);
  // The key contains the filter because a cursor from one listing has no meaning in the other.
  const pages = useCursorPages<string>(`archived ${includeArchived}`);
  const page = {
    limit: INBOUND_PAGE_SIZE,
    before: pages.cursor,
    include_archived: includeArchived,
  };
  // The name spells out the whole page object, so each combination of cursor and filter is a
  // section name of its own.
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
    // Looks the request up in the loaded page before anything is sent. The update date comes from
    // that row, so the command states which version the user saw. The page settings travel along
    // too, which lets the reply be that same page after the change.
    prepare(command, { can_manage, requests }) {
      if (!can_manage) throw new Error(readOnlyText);
      const request = requests.find(({ id }) => id === command.requestId);
      if (!request) throw new Error('Richiesta non disponibile.');
      const sent = { ...page, ...command, expected_updated_date: request.updated_date };
      return (who, guard) => service.manageInboundRequests({ ...who, ...sent }, guard);
    },
  });

  // A call during a save is dropped, not queued.
  function whenFree(act: () => void): void {
    if (!section.saving) act();
  }
  return {
    ...section,
    includeArchived,
    page: pages.page,
    turnTo: (next: number) => whenFree(() => pages.turnTo(next, section.data?.page.next_cursor)),
    /** From the first page. */
    refresh: async () => (pages.page > 1 ? whenFree(pages.restart) : section.refresh()),
    setIncludeArchived: (isIncluded: boolean) => whenFree(() => setArchived(isIncluded)),
  };
}
