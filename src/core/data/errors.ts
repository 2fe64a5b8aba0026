export const signInAgainText = 'Accedi nuovamente';

const messageByStatus: Readonly<Record<number, string>> = {
  400: 'Dati non validi',
  401: signInAgainText,
  403: 'Accesso non consentito',
  404: 'Elemento non trovato',
  409: 'Operazione in conflitto: aggiorna e riprova',
  410: 'Documento non disponibile',
  413: 'File o dati troppo grandi',
  501: 'Funzionalità Supabase non ancora migrata',
};

/** The one shape in which every backend adapter and hint channel fails. */
export interface BackendError extends Error {
  status: number;
  code: string;
  /** The same facts for readers written against an HTTP client's error shape. */
  response: { status: number; data: { error: string; code: string } };
  /** Only on a refused media save; not enumerable, so copies of the error do not carry it. */
  readonly ephemeralMediaRejection?: string;
}

export function createBackendError(status = 503, code = 'BACKEND_UNAVAILABLE'): BackendError {
  const message = messageByStatus[status] ?? 'Servizio temporaneamente non disponibile';
  return Object.assign(new Error(message), {
    status,
    code,
    response: { status, data: { error: message, code } },
  });
}

const refusedMentions = new WeakSet<object>();

/** Marks the very error object that the backend caller made for a refused mention. */
export function registerPostMentionUnavailable(error: BackendError): BackendError {
  refusedMentions.add(error);
  return error;
}

/** An error that merely looks like a refused mention does not count: only the caller's own does. */
export function isPostMentionUnavailableError(error: unknown): boolean {
  return (
    typeof error === 'object' &&
    error !== null &&
    refusedMentions.has(error) &&
    errorStatus(error) === 404 &&
    errorCode(error) === 'POST_MENTION_NOT_AVAILABLE'
  );
}

/** An error whose message is its machine code: faults of start-up and of our own wiring. */
export function codeError(code: string, extra: object = {}): Error & { code: string } {
  return Object.assign(new Error(code), { code }, extra);
}

const outageCodes = ['BACKEND_UNAVAILABLE', 'BACKEND_502', 'BACKEND_503', 'BACKEND_504'];

/** The backend is away, which says nothing about what the person may see. */
export function isBackendOutage(error: unknown): boolean {
  const status = errorStatus(error) ?? 0;
  return [502, 503, 504].includes(status) && outageCodes.includes(errorCode(error) ?? '');
}

export function errorStatus(error: unknown): number | undefined {
  const record = error as Partial<BackendError> | null | undefined;
  const status = record?.status ?? record?.response?.status;
  return typeof status === 'number' ? status : undefined;
}

export function errorCode(error: unknown): string | undefined {
  const record = error as Partial<BackendError> | null | undefined;
  const code = record?.code ?? record?.response?.data?.code;
  return typeof code === 'string' ? code : undefined;
}
