// Services that give the logo of a web domain.
import { APPS, picture } from '../../catalog.ts';
import { image, type Service } from '../answers.ts';

export const logos: Service = {
  hosts: ['logo.clearbit.com', 'unavatar.io'],
  cors: true,
  answer({ url }) {
    const app = APPS.find(({ key }) => url.pathname.toLowerCase().startsWith(`/${key}.`));
    return app ? image(picture(`app-${app.key}-icon.png`), 'png') : null;
  },
};
