/**
 * Like `setTimeout`, but time that the device slept through does not count: it heard nothing because it
 * did not listen. Returns how to stop it.
 */
export function afterSilence(milliseconds: number, tell: () => void): () => void {
  let timer: ReturnType<typeof setTimeout>;
  function listen() {
    const since = Date.now();
    timer = setTimeout(() => {
      if (Date.now() - since > milliseconds + 2000) listen();
      else tell();
    }, milliseconds);
  }
  listen();
  return () => clearTimeout(timer);
}

/**
 * Stops waiting for a command after a while. The command itself goes on, so it may still succeed:
 * whoever tries again must send the same one.
 */
export async function withWriteTimeout<T>(
  call: () => T | Promise<T>,
  milliseconds = 25_000,
  message = 'Risposta non arrivata. L’invio potrebbe essere riuscito: verifica i tuoi annunci oppure riprova lo stesso invio.',
): Promise<T> {
  const late = Promise.withResolvers<never>();
  const stop = afterSilence(milliseconds, () => late.reject(new Error(message)));
  try {
    return await Promise.race([call(), late.promise]);
  } finally {
    stop();
  }
}
