import { createHmac } from 'node:crypto';

/**
 * The public identity of the local backend. Its key is in every local build, whoever made the data
 * folder, so it is the same everywhere and opens nothing by itself: the server compares it, while
 * the tokens of signed-in people are signed with a secret of the data folder.
 */
export const localProject = 'quillorantlocalhost0';

const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
const claims = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode({ role: 'anon', ref: localProject })}`;
const signature = createHmac('sha256', localProject).update(claims).digest('base64url');

export const localPublishableKey = `${claims}.${signature}`;

/** Under this name the application is known to the music service that the backend plays. */
export const localMusicClientId = 'quillorant-dimostrazione';
