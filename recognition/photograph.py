"""Builds the boards that `scenes.mjs` described and photographs them, for the networks to learn from.

    blender --background --factory-startup --python photograph.py -- FOLDER PART PARTS [PIXELS]

Several processes share a folder: each takes every PARTS-th scene. PIXELS is the longer side of all pictures, which else
are as small as many in the web. Lengths are squares; the board's middle is the origin.
"""

import json
import math
import random
import sys
from pathlib import Path

import bpy
import numpy as np

# Blender doesn't look for modules beside its scripts.
sys.path.insert(0, str(Path(__file__).parent))
from camera import clear_view, render, set_up_camera
from develop import bend, develop
from materials import COLUMNS, board_material, flat, piece_material, table_material

ROOMS = sorted(Path("/usr/share/blender/datafiles/studiolights/world").glob("*.exr"))
SKINS = [(25, 70, 80), (24, 55, 70), (24, 45, 58), (25, 40, 42), (24, 40, 28)]


def add(name, mesh, material, place=(0, 0, 0), turn=0.0, scale=(1, 1, 1)):
    if not mesh.materials:
        mesh.materials.append(material)
    thing = bpy.data.objects.new(name, mesh)
    thing.location, thing.rotation_euler, thing.scale = place, (0, 0, turn), scale
    thing.material_slots[0].link = "OBJECT"
    thing.material_slots[0].material = material
    bpy.context.collection.objects.link(thing)
    return thing


def mesh_of(points, faces, sharp=0.6):
    mesh = bpy.data.meshes.new("mesh")
    mesh.from_pydata(points, [], faces)
    mesh.polygons.foreach_set("use_smooth", [True] * len(faces))
    mesh.use_auto_smooth, mesh.auto_smooth_angle = True, sharp
    return mesh


def turned_on_a_lathe(profile, steps=48):
    """`profile` has the radius and height of each ring, from below to the middle of the top."""
    angles = [2 * math.pi * step / steps for step in range(steps)]
    points = [(radius * math.cos(angle), radius * math.sin(angle), height) for radius, height in profile for angle in angles]
    ring = range(steps)
    faces = [
        (level * steps + i, level * steps + (i + 1) % steps, (level + 1) * steps + (i + 1) % steps, (level + 1) * steps + i)
        for level in range(len(profile) - 1)
        for i in ring
    ]
    return mesh_of(points, [*faces, [(len(profile) - 1) * steps + i for i in ring]])


def piece_mesh(pieces, chance):
    radius, height, bulge, bevel = [pieces[name] for name in ("radius", "height", "bulge", "bevel")]
    side = [(radius * (1 + bulge * math.sin(math.pi * share) - bulge / 2), height * share * 0.94) for share in np.linspace(0, 1, 7)]
    top = radius * bevel
    edge = [(radius * (1 + bevel) / 2, height * 0.98), (top, height)]
    # Domed, flat, or with a rim around a deeper face.
    dome = chance.choice([0, 0, chance.uniform(0, 0.04)])
    rings = [(top * share, height + dome * (1 - share**2)) for share in (0.9, 0.7, 0.45, 0.2)]
    if chance.random() < 0.2:
        depth = chance.uniform(0.01, 0.04)
        rings = [(top * 0.95, height), (top * 0.9, height - depth), (top * 0.3, height - depth)]
    return turned_on_a_lathe([*side, *edge, *rings])


def board_mesh(look, chance, steps=48):
    """Cloth and paper don't lie flat, and folding boards seldom quite."""
    width, height = 8 + 2 * look["margin"], (9 + 2 * look["margin"]) * look["ratio"]
    waves = [(chance.uniform(-1, 1), chance.uniform(-1, 1), chance.uniform(0, 7)) for _ in range(4)]
    depth = chance.uniform(0, 0.05) if look["folds"] else 0
    fold = chance.uniform(-0.02, 0.02) if look["hinge"] else 0

    def lift(x, y):
        return depth * sum(math.sin(a * x + b * y + c) for a, b, c in waves) + fold * abs(y)

    across, along = np.linspace(-width / 2, width / 2, steps), np.linspace(-height / 2, height / 2, steps)
    points = [(x, y, lift(x, y)) for y in along for x in across]
    faces = [
        (row * steps + i, row * steps + i + 1, (row + 1) * steps + i + 1, (row + 1) * steps + i)
        for row in range(steps - 1)
        for i in range(steps - 1)
    ]
    return mesh_of(points, faces), width, height, lift


def lay_board(scene, stencil, chance):
    look = scene["look"]
    mesh, width, height, lift = board_mesh(look, chance)
    add("board", mesh, board_material(look, stencil, chance))
    body = flat(look["ground"])
    thickness = max(look["slab"], 0.01)
    cube = box()
    add("slab", cube, body, (0, 0, -thickness / 2 - 0.08), 0, (width, height, thickness))
    if look["hinge"]:
        add("hinge", cube, flat((20, 40, 4)), (0, 0, 0), 0, (width, look["hinge"], 0.01))
    return (width, height, -thickness - 0.08), lift


def lay_pieces(scene, stencil, chance, bounds, lift):
    look = scene["look"]
    material = piece_material(look, stencil, chance)
    mesh = piece_mesh(look["pieces"], chance)
    bottom = 4.5 * look["ratio"]

    def lay(place, turn, tile):
        piece = add("piece", mesh, material, place, turn)
        column, row = tile % COLUMNS, tile // COLUMNS
        piece.color = ((column + 0.5) / COLUMNS, 1 - (row + 0.5) / COLUMNS, 0 if tile < 7 else 1, 1)

    for one in scene["laid"]:
        x, y = one["x"] - 4, bottom - one["y"]
        # On the highest place below it: cloth would cover a thin piece.
        height = max(lift(x + right, y + up) for right in (-0.3, 0, 0.3) for up in (-0.3, 0, 0.3))
        lay((x, y, height), -one["turn"], one["tile"])
    if chance.random() < 0.5:
        width, height, table = bounds
        taken = (chance.choice([-1, 1]) * (width / 2 + chance.uniform(0.6, 2)), chance.uniform(-1, 1) * height / 2)
        spread = chance.uniform(0.05, 0.6)
        for i in range(chance.randint(1, 10)):
            place = (taken[0] + chance.uniform(-spread, spread), taken[1] - i * 1.02, table)
            lay(place, chance.uniform(0, 7), chance.choice([0, 1, 2, 3, 5, 6, 7, 8, 9, 10, 12, 13]))


def box():
    corners = [(x, y, z) for z in (-0.5, 0.5) for y in (-0.5, 0.5) for x in (-0.5, 0.5)]
    return mesh_of(corners, [(0, 2, 3, 1), (4, 5, 7, 6), (0, 1, 5, 4), (2, 6, 7, 3), (0, 4, 6, 2), (1, 3, 7, 5)])


def ball():
    angles = np.linspace(-math.pi / 2, math.pi / 2, 14)
    return turned_on_a_lathe([(math.cos(angle), math.sin(angle)) for angle in angles], 24)


def furnish(bounds, chance):
    """The table, what lies on it, who sits at it, and the room behind."""
    width, height, table = bounds
    cube, round_one, can = box(), ball(), turned_on_a_lathe([(1, 0), (1, 1), (0.85, 1), (0.8, 0.5)])
    size = (width + chance.uniform(1, 25), height + chance.uniform(1, 25), 0.5)
    add("table", cube, table_material(chance), (0, 0, table - 0.25), 0, size)
    add("floor", cube, table_material(chance), (0, 0, table - 18), 0, (200, 200, 1))

    def beside(room):
        across, along = width / 2 + chance.uniform(room, 7), height / 2 + chance.uniform(room, 7)
        if chance.random() < 0.6:
            return chance.choice([-1, 1]) * across, chance.uniform(-along, along)
        return chance.uniform(-across, across), chance.choice([-1, 1]) * along

    for _ in range(chance.choice([0, 1, 3, 6])):
        tone = flat((chance.uniform(0, 360), chance.uniform(0, 80), chance.uniform(3, 95)), chance.uniform(0.1, 0.9))
        x, y = beside(2)
        tall = chance.uniform(0.05, 2)
        if chance.random() < 0.3:
            across = chance.uniform(0.4, 1.2)
            add("cup", can, tone, (x, y, table), 0, (across, across, tall))
        else:
            sides = (chance.uniform(0.5, 3.4), chance.uniform(0.5, 3.4), tall)
            add("box", cube, tone, (x, y, table + tall / 2), chance.choice([0, 0, chance.uniform(0, 3)]), sides)
    if chance.random() < 0.4:
        across = chance.random() < 0.4
        for side in chance.choice([(-1,), (1,), (-1, 1)]):
            seat_player(round_one, (width if across else height) / 2, side, across, table, chance)


def seat_player(round_one, edge, side, across, table, chance):
    cloth = flat((chance.uniform(0, 360), chance.uniform(0, 70), chance.uniform(5, 90)), 0.9)
    skin = flat(chance.choice(SKINS), 0.5)
    away = edge + chance.uniform(4, 8)
    shift = chance.uniform(-2, 2)

    def put(name, material, out, along, up, scale, turn=0.0):
        place = (side * out, along, up) if across else (along, side * out, up)
        limb = add(name, round_one, material, place, turn, scale if across else (scale[1], scale[0], scale[2]))
        return limb

    put("body", cloth, away, shift, table, (2.2, 4.5, 7))
    put("head", skin, away, shift, table + 9, (2, 1.8, 2.5))
    for arm in (-1, 1):
        reach = edge + chance.uniform(0.6, 3)
        put("arm", cloth, (reach + away) / 2 + 1, shift + arm * 3.2, table + 0.8, ((away - reach) / 2 + 1, 0.9, 0.8))
        put("hand", skin, reach, shift + arm * 3, table + 0.4, (1.1, 0.8, 0.4))


def light_up(chance):
    world = bpy.data.worlds.new("room")
    bpy.context.scene.world = world
    world.use_nodes = True
    nodes, links = world.node_tree.nodes, world.node_tree.links
    sky = nodes["Background"]
    room = nodes.new("ShaderNodeTexEnvironment")
    room.image = bpy.data.images.load(str(chance.choice(ROOMS)))
    turn = nodes.new("ShaderNodeMapping")
    turn.inputs["Rotation"].default_value = (0, 0, chance.uniform(0, 7))
    links.new(nodes.new("ShaderNodeTexCoord").outputs["Generated"], turn.inputs[0])
    links.new(turn.outputs[0], room.inputs[0])
    links.new(room.outputs[0], sky.inputs[0])
    sky.inputs[1].default_value = chance.uniform(0.3, 1.2)
    world.cycles.sampling_method, world.cycles.sample_map_resolution = "MANUAL", 256
    for _ in range(chance.choice([0, 1, 1, 2])):
        lamp = bpy.data.lights.new("lamp", "AREA")
        lamp.size = chance.choice([chance.uniform(0.5, 3), chance.uniform(3, 14)])
        lamp.color = (1, chance.uniform(0.75, 1), chance.uniform(0.5, 1))
        height = chance.uniform(12, 30)
        lamp.energy = height**2 * chance.uniform(3, 25)
        thing = bpy.data.objects.new("lamp", lamp)
        thing.location = (chance.uniform(-18, 18), chance.uniform(-18, 18), height)
        thing.rotation_euler = (-thing.location).to_track_quat("-Z", "Y").to_euler()
        bpy.context.collection.objects.link(thing)


def photograph(scene, folder, longest):
    chance = random.Random(scene["seed"])
    bpy.ops.wm.read_factory_settings(use_empty=True)
    stencils = [folder / f"{scene['seed']}-{name}.png" for name in ("board", "pieces")]
    bounds, lift = lay_board(scene, stencils[0], chance)
    lay_pieces(scene, stencils[1], chance, bounds, lift)
    furnish(bounds, chance)
    light_up(chance)
    corners, size = set_up_camera(scene["look"], longest, chance)
    clear_view(scene)
    light = render(size, folder / f"{scene['seed']}.exr")
    if chance.random() < 0.3:
        light, corners = bend(light, corners, chance)
    name = f"{scene['seed']}.jpg"
    develop(light, chance).save(folder / name, quality=chance.randint(35, 92))
    answer = {"name": name, "kind": "set", "corners": corners.tolist()}
    return {**answer, **{key: scene[key] for key in ("rows", "isRedBelow", "font")}}


def main(folder, part, parts, longest=None):
    folder = Path(folder)
    with open(folder / "scenes.jsonl", encoding="utf-8") as lines:
        scenes = [json.loads(line) for line in lines]
    with open(folder / f"answers-{part}.jsonl", "a", encoding="utf-8") as answers:
        for scene in scenes[int(part) :: int(parts)]:
            answers.write(json.dumps(photograph(scene, folder, longest and int(longest))) + "\n")
            answers.flush()


if __name__ == "__main__":
    main(*sys.argv[sys.argv.index("--") + 1 :])
