// Named here, its code is fetched together with the shell's instead of after it.
import '#features/posts/home/HomePage.tsx';
import { AppShell } from '#app/gate/screens.ts';
import { HomePage } from '#app/routes/posts.tsx';

/** React holds a screen back for a third of a second once it had to wait for its code at all. */
export const preloadHome = () => Promise.all([AppShell.preload(), HomePage.preload()]);
