function messageOf(code: string, status: number): string {
  if (code === 'ACCOUNT_CHANGED') return 'Accesso cambiato: riapri la schermata.';
  if (!code.startsWith('EPHEMERAL_')) return code;
  if (status === 409) return 'Controlla il tentativo prima di modificarlo.';
  return status >= 500
    ? 'Esito non confermato. Riprova lo stesso tentativo.'
    : 'Controlla il file e i dati prima di continuare.';
}

/** `code` is a machine's code, or the very sentence for the person. */
export const creatorError = (code = 'EPHEMERAL_CREATOR_INVALID', status = 400) =>
  Object.assign(new Error(messageOf(code, status)), { code, status });
