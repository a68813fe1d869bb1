"""Soft bodies: limbs and lumps that melt into each other, skinned by marching cubes and thinned out.

    skin = Skin(step=.02)
    skin.limb([(0, .9, 0), (.5, 1, 0)], [.25, .28], coat, melt=.1)
    skin.put(m, tris=(1200, 350))
"""
import ctypes

import numpy as np

from stuff import MEAN, STUFF
from surface import STRIP


def thin(points, faces, count):
    """Fewer triangles, same shape (meshoptimizer)."""
    simplify = ctypes.CDLL("libmeshoptimizer.so.2d").meshopt_simplify
    simplify.restype = ctypes.c_size_t
    index, out = faces.astype(np.uint32).ravel(), np.zeros(faces.size, np.uint32)
    p = np.ascontiguousarray(points, np.float32)
    ptr = lambda a: a.ctypes.data_as(ctypes.c_void_p)
    n = simplify(
        ptr(out),
        ptr(index),
        ctypes.c_size_t(len(index)),
        ptr(p),
        ctypes.c_size_t(len(p)),
        ctypes.c_size_t(12),
        ctypes.c_size_t(count * 3),
        ctypes.c_float(1.0),
        ctypes.c_uint(0),
        None,
    )
    used, out = np.unique(out[:n], return_inverse=True)
    return p[used], out.reshape(-1, 3)


class Skin:
    def __init__(self, step):
        self.step, self.parts = step, []

    def limb(self, path, radius, color, melt=0.05, flat=1.0):
        """Round bar along a path; flat squeezes it sideways (z). melt: how softly it joins the rest."""
        path = np.array(path, float)
        self.parts.append((path, np.broadcast_to(np.asarray(radius, float), len(path)), color, melt, flat))

    def ball(self, at, radius, color, melt=0.05, flat=1.0):
        self.limb([at, at], radius, color, melt, flat)

    def distance(self, p):
        """Signed distance and colour at points (n, 3)."""
        total, tone = None, None
        for path, radius, color, melt, flat in self.parts:
            d = np.full(len(p), 1e9)
            q = p * (1, 1, 1 / flat)
            for a, b, ra, rb in zip(path, path[1:], radius, radius[1:]):
                a, b = a * (1, 1, 1 / flat), b * (1, 1, 1 / flat)
                ab = b - a
                t = np.clip((q - a) @ ab / max(ab @ ab, 1e-12), 0, 1)
                d = np.minimum(d, np.linalg.norm(q - a - t[:, None] * ab, axis=1) - (ra + (rb - ra) * t))
            d = d * min(flat, 1)
            c = np.array(color, float)
            if total is None:
                total, tone = d, np.tile(c, (len(p), 1))
                continue
            h = np.clip(0.5 + 0.5 * (total - d) / melt, 0, 1)  # smooth union
            sharp = np.clip((h - 0.5) * 3 + 0.5, 0, 1)[:, None]
            tone = tone * (1 - sharp) + c * sharp
            total = total * (1 - h) + d * h - melt * h * (1 - h)
        return total, tone

    def mesh(self):
        ends = np.concatenate(
            [
                np.stack([p - r[:, None] * (1, 1, f), p + r[:, None] * (1, 1, f)]).reshape(-1, 3)
                for p, r, _, _, f in self.parts
            ]
        )
        low, high = ends.min(0) - 3 * self.step, ends.max(0) + 3 * self.step
        n = np.ceil((high - low) / self.step).astype(int) + 1
        grid = np.stack(np.meshgrid(*[np.arange(k) for k in n], indexing="ij"), -1).reshape(-1, 3) * self.step + low
        field, _ = self.distance(grid)
        from skimage.measure import marching_cubes  # only animals need it

        p, f, _, _ = marching_cubes(field.reshape(n).astype(np.float32), 0, spacing=(self.step,) * 3)
        return p + low, f[:, ::-1]

    def put(self, m, tris, kind="fur", paint=None, grain=(1, 0, 0)):
        p, f = self.mesh()
        p, f = thin(p, f, tris[m.detail])
        e = self.step * 0.6
        d = [self.distance(p + np.eye(3)[i] * e)[0] - self.distance(p - np.eye(3)[i] * e)[0] for i in range(3)]
        normal = np.stack(d, 1)
        normal /= np.linalg.norm(normal, axis=1)[:, None]
        a, b, c = (p[f[:, i]] for i in range(3))
        if np.sum(np.cross(b - a, c - a) * normal[f[:, 0]]) < 0:
            f = f[:, ::-1]
        _, tone = self.distance(p)
        if paint:
            tone = paint(p, normal, tone)
        top, high = STRIP[STUFF[kind][0]]  # one place a point, so that the skin stays whole and small
        along = p @ np.asarray(grain, float) / (np.ptp(p @ np.asarray(grain, float)) * 1.5)
        uv = np.stack([along, top + high * (0.05 + 0.9 * (p[:, 1] - p[:, 1].min()) / np.ptp(p[:, 1]))], 1)
        m.add(p, [list(t) for t in f], kind, colors=np.clip(tone, 0, 1) / MEAN, normals=normal, uv=[uv[t] for t in f])
