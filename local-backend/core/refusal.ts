/** `refuse(404, 'post_not_found')` answers that and undoes everything the handler wrote. */
export function refuse(status: number, message: string): never {
  throw Object.assign(new Error(message), { refusal: status });
}

/** What went wrong as status and code; a fault of our own is logged and named no further. */
export function failureOf(error: unknown): { status: number; message: string } {
  if (error instanceof Error && 'refusal' in error) {
    return { status: Number(error.refusal), message: error.message };
  }
  console.error('local backend:', error);
  return { status: 500, message: 'internal_error' };
}

export function json(status: number, body: unknown, headers: Record<string, string> = {}) {
  return new Response(JSON.stringify(body), {
    status,
    headers: { 'content-type': 'application/json', 'cache-control': 'no-store', ...headers },
  });
}
