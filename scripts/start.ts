import { buildClient } from './build-client.ts';
import { serve } from './serve.ts';

await serve(async () => {
  await buildClient();
  return {};
});
