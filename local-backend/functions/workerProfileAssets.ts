import { defineIdentityImages } from '../domain/identityImages.ts';

export default defineIdentityImages('worker', false);
