import { isPassword } from '../local-backend/core/signing.ts';
import { startServer } from '../local-backend/server.ts';

type OpenPages = Parameters<typeof startServer>[0]['openPages'];

const demoAccounts = {
  'giulia@example.com': 'a worker who owns a company',
  'marco@example.com': 'a worker, recruiter in her company',
  'sara@example.com': 'a worker',
  'admin@example.com': "the platform's administrator",
  'nuovo@example.com': 'no profile yet',
};

/** Starts by the settings of the environment; what goes wrong is said in one sentence. */
export async function serve(openPages: OpenPages): Promise<void> {
  const { PORT: port = '8080', DATA_DIR: dataDir = '.data' } = process.env;
  const password = process.env.DEMO_PASSWORD ?? 'quillorant-demo';
  try {
    const sparing = Boolean(process.env.SPARING);
    const server = await startServer({ port: Number(port), dataDir, sparing, openPages });
    const giulia = server.backend.auth.byEmail('giulia@example.com');
    const isCurrent = giulia && (await isPassword(password, giulia.password));
    const accounts = Object.entries(demoAccounts).flatMap(([email, who]) => {
      const account = server.backend.auth.byEmail(email);
      return account ? `    ${email.padEnd(20)} ${account.id}  ${who}` : [];
    });
    console.log(`
Quillorant pronto: ${server.url}/dev-access

  Sign in there with the password ${isCurrent ? password : 'that this data folder was made with'} as
${accounts.join('\n')}
  Letters with codes:  ${server.url}/_posta
  Everything is kept in ${dataDir}; delete it to begin afresh.
`);
    for (const signal of ['SIGINT', 'SIGTERM'] as const) {
      process.once(signal, () => void server.close().then(() => process.exit(0)));
    }
  } catch (error) {
    console.error(sentenceFor(error, dataDir));
    process.exit(1);
  }
}

function sentenceFor(error: unknown, dataDir: string): string {
  if (!(error instanceof Error)) return String(error);
  const { code = '' } = error as NodeJS.ErrnoException;
  if (['EACCES', 'ENOENT', 'EPERM', 'EROFS', 'ENOTDIR', 'EEXIST', 'ENOSPC'].includes(code)) {
    return `The data folder ${dataDir} cannot be written (${code}). Choose another with DATA_DIR.`;
  }
  if (error.name === 'OutdatedData') return `${error.message} Delete ${dataDir} to begin afresh.`;
  return error.message;
}
