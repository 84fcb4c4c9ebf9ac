import { dayAt } from '../core/days.ts';
import type { Domain } from '../core/domain.ts';
import type { VamoPhoneUserTaskEnum } from '../core/rows.generated.ts';

/** Tasks for users' devices, and the reports about them. */
export const tasks: Domain = {
  tables: { VamoPhoneUserTaskQueue: { indexes: ['userId'] } },

  resolvers: {
    BaseQuery: {
      vamoPhoneUserTaskQueue: (_, { where, order }, { store, user }) =>
        store.rows('VamoPhoneUserTaskQueue', { where: { and: [where ?? {}, { userId: user.id }] }, order }),
    },
    BaseMutation: {
      markVamoPhoneUserTaskQueue: (_, { taskId, failed, response }, { store, user }) =>
        !!store.update('VamoPhoneUserTaskQueue', { id: taskId, userId: user.id }, { isCompleted: true, isFailed: failed, response }),
    },
  },

  routes: {
    // For trying out: the company gives the user's device something to do, whose answer is the message that it would get, and sees what came of it.
    'GET /api/outside/tasks/:id': {
      answer: ({ store, user, parameters }) => {
        const { isCompleted, isFailed, response } =
          store.row('VamoPhoneUserTaskQueue', { id: Number(parameters.id), userId: user.id }) ?? {};
        return Response.json({ isCompleted, isFailed, response });
      },
    },
    'POST /api/outside/tasks/:task': {
      answer: async ({ store, user, request, parameters }) => {
        const task = parameters.task as VamoPhoneUserTaskEnum;
        const taskData = (await request.text()) || trials[task];
        const { id } = store.insert('VamoPhoneUserTaskQueue', { userId: user.id, task, taskData, createdOn: new Date().toISOString() });
        const data = { type: 'VamoPhoneUserTask', taskId: String(id), userId: user.id };
        return Response.json({ title: 'Vamo Phone', body: 'Novi zadatak za ovaj uređaj', data });
      },
    },
  },

  examples: {
    markTaskCompleted: (store) => ({ taskId: store.row('VamoPhoneUserTaskQueue', { isCompleted: false })?.id, taskResult: 'OK' }),
  },

  seed({ store, random, today }) {
    for (const { id: userId, userName } of store.rows('ApplicationUser', { where: { userName: Object.keys(open) } })) {
      const age = random.between(2, 9);
      store.insertAll(
        'VamoPhoneUserTaskQueue',
        messages.map((taskData, index) => ({
          userId,
          taskData,
          task: 'SHOW_MESSAGE_TO_USER',
          isCompleted: true,
          response: 'OK',
          createdOn: dayAt(today, (index - messages.length) * age, 7, 30),
        })),
      );
      const asked = open[userName ?? ''] ?? {};
      store.insertAll(
        'VamoPhoneUserTaskQueue',
        Object.entries(asked).map(([task, taskData]) => ({
          userId,
          taskData,
          task: task as VamoPhoneUserTaskEnum,
          createdOn: dayAt(today, 0, 6),
        })),
      );
    }
  },
};

const messages = [
  'Dobro došli! Upute za rad nalaze se na intranetu, a za pomoć zovite podršku na 01 555 2610.',
  'Od ponedjeljka vrijedi novi cjenik rasvjete. Prije prve prodaje osvježite šifrarnike.',
  'U subotu od 20 do 22 sata server neće raditi zbog održavanja. Dokumenti uneseni bez veze poslat će se naknadno.',
  'Inventura skladišta Zagreb je u petak.\n\nDo četvrtka u 16 sati zaključite sve otvorene primke i međuskladišnice.\nZa pitanja se javite Marku Babiću.',
  'Kupcima s dospjelim dugom starijim od 60 dana roba se izdaje samo uz plaćanje unaprijed.',
];

const trials: Record<VamoPhoneUserTaskEnum, string | null> = {
  SHOW_MESSAGE_TO_USER: 'Sastanak prodaje danas je u 15 sati.',
  EXECUTE_SQ_LITE_SQL: 'SELECT count(*) AS entries FROM key_value_storage',
  UPLOAD_SQ_LITE_DATABASE: null,
  UPDATE_USER_SETTINGS: null,
};

/** The first tasks for users' devices. Only Ivan has to read something: others aren't interrupted when they sign in, nor are tests. */
const open: Record<string, { [task in VamoPhoneUserTaskEnum]?: string | null }> = {
  demo: { EXECUTE_SQ_LITE_SQL: 'SELECT context, count(*) AS entries FROM key_value_storage GROUP BY context' },
  prodaja: { SHOW_MESSAGE_TO_USER: 'Sutra obilazite otoke: preuzmite šifrarnike prije polaska.', UPDATE_USER_SETTINGS: null },
  skladiste: {},
  servis: { UPLOAD_SQ_LITE_DATABASE: null },
  maja: {},
};
