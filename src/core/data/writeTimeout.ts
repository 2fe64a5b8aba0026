/**
 * Stops waiting for a command after a while. The command itself goes on, so it may still succeed:
 * whoever tries again must send the same one.
 */
export async function withWriteTimeout<T>(
  call: () => T | Promise<T>,
  milliseconds = 25_000,
  message = 'Risposta non arrivata. L’invio potrebbe essere riuscito: verifica i tuoi annunci oppure riprova lo stesso invio.',
): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const patience = new Promise<never>((_, fail) => {
    timer = setTimeout(() => fail(new Error(message)), milliseconds);
  });
  try {
    return await Promise.race([call(), patience]);
  } finally {
    clearTimeout(timer);
  }
}
