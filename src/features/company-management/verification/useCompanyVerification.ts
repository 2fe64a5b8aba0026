/*
 * Connects the verification service to the shared company section, giving it the read, the writes
 * and the test of whether a write took effect. For a command, prepare throws when the state or the
 * data does not allow it, and otherwise returns the call to make.
 */
import type { CompanyOperations } from '../adapter/companyCalls.records.ts';
import { type SectionHost, useCompanySection } from '../section/useCompanySection.ts';
import { validateCompanyLegalData } from './legalData.records.ts';
import {
  showsVerificationCommand,
  type VerificationCommand,
  type VerificationProjection,
  verificationRequestActions,
} from './verification.records.ts';

export interface VerificationOptions extends SectionHost {
  service: Pick<CompanyOperations, 'manageVerification'>;
}

export function useCompanyVerification({ service, ...host }: VerificationOptions) {
  return useCompanySection<VerificationProjection, VerificationCommand>(host, {
    name: 'verification',
    scopeChanged: {
      code: 'VERIFICATION_SCOPE_CHANGED',
      text: 'Il profilo attivo è cambiato. Riapri la verifica.',
    },
    noticeOf: () => 'Stato verifica aggiornato',
    hasConflicts: true,
    reportsUncertain: true,
    roleOf: ({ role }) => role,
    read: (who, guard) => service.manageVerification({ ...who, action: 'latest' }, guard),
    shows: showsVerificationCommand,
    prepare(command, data) {
      const { canSubmit, canCancel } = verificationRequestActions(data);
      const isSubmit = command.action === 'submit';
      // A cancel must also name the latest request: with "r2" as the latest, a command for "r1" is
      // refused even while "r2" could be cancelled.
      if (isSubmit ? !canSubmit : !canCancel || command.requestId !== data.latest?.id) {
        throw new Error('Operazione non disponibile nello stato attuale.');
      }
      if (isSubmit && Object.keys(validateCompanyLegalData(command.verification)).length > 0) {
        throw new Error('Controlla i dati obbligatori e il formato dei campi.');
      }
      // Spread last, the fields of who win over any of the same name in the command.
      return (who, guard) => service.manageVerification({ ...command, ...who }, guard);
    },
  });
}

export type CompanyVerification = ReturnType<typeof useCompanyVerification>;
