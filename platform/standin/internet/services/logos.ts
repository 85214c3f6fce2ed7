// The service that gives the logo of a web domain.
import { APPS, artFile } from '../../catalog.ts';
import { media, type Service } from '../answers.ts';

export const logos: Service = {
  hosts: ['unavatar.io'],
  cors: true,
  answer({ url }) {
    const app = APPS.find(({ key }) => url.pathname.toLowerCase().startsWith(`/${key}.`));
    return app ? media(artFile(`app-${app.key}-icon.png`), 'png') : null;
  },
};
