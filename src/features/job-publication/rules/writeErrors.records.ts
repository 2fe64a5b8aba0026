import { type BackendError, errorCode, errorStatus } from '#core/data/errors.ts';
import { isAccessLost } from '#core/data/refusals.ts';

export interface JobWriteErrorClass {
  /** The backend itself said no: sending the same attempt again cannot help. */
  definitive: boolean;
  /** The job or its CCNL changed meanwhile. */
  review: boolean;
  /** The session or the acting profile no longer allows the write. */
  accessLost: boolean;
}

/** With none of the three the outcome is unknown, and the attempt must be kept. */
export function classifyJobWriteError(error: unknown): JobWriteErrorClass {
  const status = errorStatus(error) ?? 0;
  const code = errorCode(error);
  // Only a code of the backend's own: what the adapter refuses has never left. It counts announcements,
  // and answers 429 before it writes one.
  const definitive =
    code === `BACKEND_${status}` && [400, 401, 403, 404, 409, 422, 429].includes(status);
  return {
    definitive,
    review: definitive && status === 409,
    accessLost: isAccessLost(error),
  };
}

const messageByStatus: Readonly<Record<number, string>> = {
  401: 'Sessione scaduta. Accedi di nuovo: la bozza resta su questo dispositivo.',
  403: 'Il profilo attivo non ha il permesso di eseguire questa operazione.',
  429: 'Troppe richieste. Attendi qualche istante e riprova.',
};

export function jobWriteErrorMessage(error: unknown): string {
  const failure = error as Partial<BackendError> | null | undefined;
  return (
    messageByStatus[errorStatus(error) ?? 0] ||
    failure?.response?.data?.error ||
    failure?.message ||
    'Richiesta non completata. Verifica i tuoi annunci prima di riprovare.'
  );
}

/** The adapter refused the command before sending it, and always will. */
export const isUnsendable = (error: unknown) =>
  errorStatus(error) === 400 && errorCode(error)?.startsWith('INVALID_JOB') === true;
