import '#core/page/polyfills.ts';
import './ui/styles/theme.css';
import '#app/boot/featureStyles.ts';
import { bootApplication } from '#app/boot/bootApplication.ts';

// Whoever builds screens finds every display piece at `/ui`; built pages know no such address.
if (import.meta.env.DEV && location.pathname === '/ui') void import('#app/boot/gallery.tsx');
// `keepCompiled` runs this once more in an empty frame, where nothing is to start.
else if (document.getElementById('root')) bootApplication();
