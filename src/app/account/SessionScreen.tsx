/*
 * Draws the brand, a short pitch and the sign-in form for someone who is signed out. Beside that
 * it notes the current history entry through noteSignInPlace, unless an authentication error is
 * set or an OAuth sign-in is pending.
 */
import { useEffect } from 'react';
import { useLocation } from 'react-router';
import type { SessionRuntime } from '#app/session/session.records.ts';
import { useAuth } from '#core/identity/auth.ts';
import { productName } from '#core/release/product.ts';
import { BrandMark } from '#ui/marks/BrandMark.tsx';
import { Chip } from '#ui/marks/Chip.tsx';
import { ExpressIcon, GrowthIcon, StarIcon, ValueIcon } from '#ui/icons.ts';
import { SignInScreen } from './SignInScreen.tsx';
import { noteSignInPlace } from './signInPlace.ts';
import { WelcomePage } from './WelcomePage.tsx';

/**
 * The titles double as list keys, so they have to differ from one another.
 */
const promises = [
  { icon: ExpressIcon, title: 'Esprimiti' },
  { icon: StarIcon, title: 'Fatti notare' },
  { icon: GrowthIcon, title: 'Crea valore' },
];

/** The first screen of whoever is not signed in: what Quillorant is for, and the way in. */
export function SessionScreen({ sessionRuntime }: { sessionRuntime: SessionRuntime }) {
  // React Router gives each history entry its own key, so going to the same path again still
  // yields another one.
  const { key } = useLocation();
  const { authError, isOAuthPending } = useAuth();
  // Whoever did not sign out, or only to sign in anew, goes on where they were.
  const isLeft = !authError && !isOAuthPending;
  // Runs after drawing, and again when either value changes. If an error is set at first, nothing
  // is noted; once it clears and no OAuth sign-in is pending, isLeft turns true and the key of
  // that moment is noted.
  useEffect(() => {
    if (isLeft) noteSignInPlace(key);
  }, [isLeft, key]);
  // The form at the end is the only part that receives the session runtime; what stands above it
  // is fixed text.
  return (
    <WelcomePage>
      <header className="flex items-center gap-3">
        <span className="ql-glass flex size-11 items-center justify-center rounded-md border border-line">
          <BrandMark className="size-7" />
        </span>
        <span className="text-lg font-bold">{productName}</span>
      </header>
      <div className="flex flex-col gap-3">
        <Chip tone="sky" icon={ValueIcon} className="self-start">
          Il tuo valore, in movimento
        </Chip>
        <h1 className="text-2xl font-bold text-balance">Trova il lavoro che ti somiglia.</h1>
        <p className="text-pretty text-muted">
          Mostra chi sei, cosa sai fare e il valore che puoi portare. Quillorant trasforma il tuo
          percorso in opportunità reali.
        </p>
        <ul className="grid grid-cols-3 gap-2">
          {promises.map(({ icon: Icon, title }) => (
            <li
              key={title}
              className="ql-glass flex flex-col items-center gap-1 rounded-md border border-line px-1 py-2.5 text-center text-xs font-semibold"
            >
              <Icon className="text-accent" />
              {title}
            </li>
          ))}
        </ul>
      </div>
      <SignInScreen runtime={sessionRuntime} />
    </WelcomePage>
  );
}
