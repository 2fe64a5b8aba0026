/*
 * Connects the card to the shared section logic: how to read it, how to prepare a command and how
 * to recognise that one was carried out. State and phases live in `useCompanySection`; this hook
 * supplies only what is particular to the card.
 */
import type { CompanyOperations } from '../adapter/companyCalls.records.ts';
import { type InCompany, readOnlyText } from '../section/section.records.ts';
import { type SectionHost, useCompanySection } from '../section/useCompanySection.ts';
import {
  type CompanyRealityProjection,
  type RealityCardCommand,
  showsRealityCommand,
} from './reality.records.ts';

const notices = {
  publish: 'Ririzud Izad pubblicata.',
  pause: 'Pubblicazione sospesa.',
  update: 'Bozza salvata.',
  unpublish: 'Bozza salvata.',
};

const inContext = ({ companyId, expected_account_id }: InCompany) =>
  ({ context_type: 'company', context_id: companyId, expected_account_id }) as const;

export function useRealityCard({
  service,
  ...host
}: SectionHost & { service?: Pick<CompanyOperations, 'manageReality'> | null }) {
  // An undefined `enabled` counts as on, but without a service the section stays off. The
  // `service!` calls below rely on that.
  return useCompanySection<CompanyRealityProjection, RealityCardCommand>(
    { ...host, enabled: host.enabled !== false && Boolean(service) },
    {
      name: 'reality',
      scopeChanged: {
        code: 'REALITY_SCOPE_CHANGED',
        text: 'Il profilo attivo è cambiato. Riapri la scheda.',
      },
      refusedText: () => 'Controlla i campi richiesti e i CCNL prima di pubblicare.',
      noticeOf: ({ action }) => notices[action],
      hasConflicts: true,
      roleOf: ({ permissions }) => permissions.role,
      read: (who, guard) => service!.manageReality({ ...inContext(who), action: 'get' }, guard),
      shows: showsRealityCommand,
      prepare(command, { permissions, card }) {
        // Throws before a request is built, so a reader without the right to edit sends nothing.
        if (!permissions.can_edit) throw new Error(readOnlyText);
        // Taken from the card at hand: version 4 is sent as 4, and the receipt must then show 5.
        const sent = { ...command, expected_revision: card.record_version };
        return (who, guard) => service!.manageReality({ ...sent, ...inContext(who) }, guard);
      },
    },
  );
}

export type RealityEditor = ReturnType<typeof useRealityCard>;
