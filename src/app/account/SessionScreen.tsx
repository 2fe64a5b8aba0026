import { type FormEvent, useState } from 'react';
import type { SessionRuntime } from '#app/session/session.records.ts';
import { BrandMark } from '#ui/BrandMark.tsx';
import { Button } from '#ui/Button.tsx';
import { Card } from '#ui/Card.tsx';
import { Field } from '#ui/Field.tsx';
import { Note } from '#ui/Note.tsx';

/** Sign-in with e-mail and password. */
export function SessionScreen({ sessionRuntime }: { sessionRuntime: SessionRuntime }) {
  const [state, setState] = useState({ busy: false, error: '' });

  async function signIn(event: FormEvent<HTMLFormElement>) {
    event.preventDefault();
    const fields = new FormData(event.currentTarget);
    const text = (name: string) => fields.get(name) as string;
    setState({ busy: true, error: '' });
    try {
      await sessionRuntime.signInWithPassword(text('email'), text('password'));
      setState({ busy: false, error: '' });
    } catch {
      const error = 'Accesso non riuscito. Verifica le credenziali e riprova.';
      setState({ busy: false, error });
    }
  }

  return (
    <main className="grid min-h-dvh place-items-center bg-page p-4">
      <Card className="w-full max-w-sm">
        <form aria-label="Accedi" onSubmit={signIn} className="flex flex-col gap-4">
          <BrandMark className="size-12 text-brand" />
          <h1 className="text-xl font-bold">Accedi</h1>
          <Field label="Email" name="email" type="email" autoComplete="username" required />
          <Field
            label="Password"
            name="password"
            type="password"
            autoComplete="current-password"
            maxLength={128}
            required
          />
          {state.error && (
            <Note role="alert" tone="red">
              {state.error}
            </Note>
          )}
          <Button type="submit" variant="filled" busy={state.busy}>
            {state.busy ? 'Verifica in corso…' : 'Accedi'}
          </Button>
        </form>
      </Card>
    </main>
  );
}
